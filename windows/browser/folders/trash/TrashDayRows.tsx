import { X } from 'lucide-react';
import { deletePermanently } from '../../../curation/index.ts';
import { useI18n } from '../../../i18n/index.ts';
import { formatEpochMsAsWallTime, inBackground, useFileStore } from '../../../state/index.ts';
import { IconButton } from '../../../ui/index.ts';
import styles from './TrashDayRows.module.css';
import { shortSize, type TrashDay } from './trashDays.ts';

/** A day, and below it what was put into the trash together. A press narrows the grid to it, another one widens it. */
export function TrashDayRows({ day: { date, units } }: { day: TrashDay }) {
  const { t } = useI18n();
  const shownDate = useFileStore((state) => state.activeTrashDate);
  const shownUnit = useFileStore((state) => state.activeTrashUnit);
  const { setActiveTrashDate, setActiveTrashUnit } = useFileStore.getState();

  const deleteDay = () => {
    const ids = new Set(units.map(({ trashUnitId }) => trashUnitId));
    const entries = useFileStore.getState().trashEntries.filter(({ trashUnitId }) => ids.has(trashUnitId));
    return deletePermanently(entries, (t) =>
      t('folder.permanentDateConfirm', { count: entries.length, date }),
    );
  };

  return (
    <>
      <div className={styles.day}>
        <button
          type="button"
          className={styles.row}
          aria-pressed={date === shownDate}
          onClick={() => setActiveTrashDate(date === shownDate ? null : date)}
        >
          {date}
        </button>
        <span className={styles.delete}>
          <IconButton icon={X} label={t('folder.deleteDate')} onClick={() => inBackground(deleteDay())} />
        </span>
      </div>
      {units.map(({ trashUnitId, deletedAt, fileCount, totalSize }) => (
        <button
          type="button"
          key={trashUnitId}
          className={styles.row}
          aria-pressed={trashUnitId === shownUnit}
          onClick={() => setActiveTrashUnit(trashUnitId === shownUnit ? null : trashUnitId)}
        >
          <span className={styles.time}>{formatEpochMsAsWallTime(deletedAt).slice(11, 16)}</span>
          {fileCount} · {shortSize(totalSize)}
        </button>
      ))}
    </>
  );
}
