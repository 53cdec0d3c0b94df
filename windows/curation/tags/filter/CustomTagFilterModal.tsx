import { useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { Button, Dialog, TextField } from '../../../ui/index.ts';
import { CustomTagSettingsEditor } from '../settings/CustomTagSettingsEditor.tsx';
import { ChosenTags } from './ChosenTags.tsx';
import styles from './CustomTagFilterModal.module.css';
import { ModeSwitch } from './ModeSwitch.tsx';
import { SelectionRow } from './SelectionRow.tsx';
import { TagList } from './TagList.tsx';
import { countChosen, filesWith, findTags, NO_TAGS_CHOSEN } from './tagChoice.ts';
import { useTagChoice } from './useTagChoice.ts';

interface CustomTagFilterModalProps {
  isOpen: boolean;
  onClose: () => void;
}

export function CustomTagFilterModal({ isOpen, onClose }: CustomTagFilterModalProps) {
  // Kept while the dialog is closed, so that the settings are open again next time.
  const [showsSettings, setShowsSettings] = useState(false);
  return (
    isOpen && (
      <TagFilter
        showsSettings={showsSettings}
        onToggleSettings={() => setShowsSettings(!showsSettings)}
        onClose={onClose}
      />
    )
  );
}

interface TagFilterProps {
  showsSettings: boolean;
  onToggleSettings: () => void;
  onClose: () => void;
}

/** Filters files by their tags once the user applies the choice. */
function TagFilter({ showsSettings, onToggleSettings, onClose }: TagFilterProps) {
  const { t } = useI18n();
  const { tags, applied, choice, setChoice, search, setSearch } = useTagChoice();
  const found = findTags(tags, search);
  const count = countChosen(choice);
  const clear = () => setChoice({ ...choice, ...NO_TAGS_CHOSEN });
  const apply = () => {
    useFileStore.setState(({ filters }) => ({ filters: { ...filters, ...choice } }));
    onClose();
  };

  const matchCount = useFileStore((state) => filesWith(state, choice).length);
  const idleLabel = countChosen(applied) > 0 ? 'Clear C.TAG Filter' : 'Select tags';
  return (
    <Dialog
      title={t('customTags.filterTitle')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      actions={
        <div className={styles.apply}>
          <Button kind="primary" disabled={count + countChosen(applied) === 0} onClick={apply}>
            {count > 0 ? `Show ${matchCount} files` : idleLabel}
          </Button>
        </div>
      }
    >
      <div className={styles.content}>
        <div className={styles.row}>
          <div className={styles.search}>
            <TextField
              label={t('customTags.search')}
              isLabelHidden
              placeholder={t('customTags.search')}
              value={search}
              onChange={setSearch}
              autoFocus
            />
          </div>
          <ModeSwitch choice={choice} onChoose={setChoice} />
          <Button aria-pressed={showsSettings} onClick={onToggleSettings}>
            {t('customTags.settings')}
          </Button>
        </div>
        <SelectionRow found={found} choice={choice} onChoose={setChoice} onClear={clear} />
        <ChosenTags tags={tags} choice={choice} onChoose={setChoice} onClear={clear} />
        <TagList tags={tags} found={found} choice={choice} onChoose={setChoice} />
        {showsSettings && <CustomTagSettingsEditor dense />}
      </div>
    </Dialog>
  );
}
