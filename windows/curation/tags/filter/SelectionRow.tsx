import type { CustomTag } from '../../../../common/library/customTags.ts';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { Button } from '../../../ui/index.ts';
import styles from './CustomTagFilterModal.module.css';
import { countChosen, filesWith, type TagChoice, withTags, withUntaggedToggled } from './tagChoice.ts';

interface SelectionRowProps {
  found: readonly CustomTag[];
  choice: TagChoice;
  onChoose: (choice: TagChoice) => void;
  onClear: () => void;
}

/** Chooses all tags that are listed, none, or the files without any. */
export function SelectionRow({ found, choice, onChoose, onClear }: SelectionRowProps) {
  const { t } = useI18n();
  const untaggedCount = useFileStore((state) => filesWith(state, { customTagUntagged: true }).length);
  const count = countChosen(choice);
  const isAllChosen = found.length > 0 && found.every(({ id }) => choice.customTagIds.includes(id));
  return (
    <div className={styles.row}>
      <Button
        aria-pressed={isAllChosen}
        disabled={found.length === 0}
        onClick={() => onChoose(withTags(choice, [...choice.customTagIds, ...found.map(({ id }) => id)]))}
      >
        {t('customTags.selectAll')}
      </Button>
      <Button aria-pressed={choice.customTagUntagged} onClick={() => onChoose(withUntaggedToggled(choice))}>
        {t('customTags.noTags')} <span className={styles.files}>{untaggedCount}</span>
      </Button>
      <Button disabled={count === 0} onClick={onClear}>
        {t('common.clear')}
      </Button>
      {count > 0 && <output className={styles.count}>{t('customTags.selectedCount', { count })}</output>}
      <span className={styles.total}>{t('customTags.count', { count: found.length })}</span>
    </div>
  );
}
