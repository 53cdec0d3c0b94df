import { ChevronDown, ChevronRight, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { Icon, IconButton } from '../../../ui/index.ts';
import { showTrash } from '../showFolder.ts';
import { TrashDayRows } from './TrashDayRows.tsx';
import styles from './TrashSection.module.css';
import { trashDays } from './trashDays.ts';

/** The way to the trash and, while it is shown, what was put there day by day. */
export function TrashSection() {
  const { t } = useI18n();
  const isShown = useFileStore((state) => state.trashMode);
  const units = useFileStore((state) => state.trashUnits);
  const count = useFileStore((state) => state.trashEntries.length);
  const isNarrowed = useFileStore((state) => Boolean(state.activeTrashUnit ?? state.activeTrashDate));
  const [isOpen, setIsOpen] = useState(true);

  const press = () => {
    if (!isShown) showTrash();
    setIsOpen(!isShown || !isOpen);
  };
  return (
    <>
      <div className={styles.line}>
        <button
          type="button"
          className={styles.trash}
          aria-pressed={isShown}
          data-is-narrowed={isNarrowed}
          onClick={press}
        >
          <Icon shape={Trash2} />
          <span className={styles.name}>{t('folder.trash')}</span>
          {count > 0 && count}
        </button>
        {isShown && units.length > 0 && (
          <IconButton
            icon={isOpen ? ChevronDown : ChevronRight}
            label={t('folder.trash')}
            aria-expanded={isOpen}
            onClick={() => setIsOpen(!isOpen)}
          />
        )}
      </div>
      {isShown && isOpen && units.length > 0 && (
        <div className={styles.days}>
          {trashDays(units).map((day) => (
            <TrashDayRows key={day.date} day={day} />
          ))}
        </div>
      )}
    </>
  );
}
