import { X } from 'lucide-react';
import { useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { formatEpochMsAsWallTime, reportFailure, useFileStore } from '../../../state/index.ts';
import { IconButton } from '../../../ui/index.ts';
import { DeletionQuestion } from '../DeletionQuestion.tsx';
import styles from './TrashDayRows.module.css';
import { shortSize, type TrashDay } from './trashDays.ts';

/** A day, and below it what was put into the trash together. A press narrows the grid to it, another one widens it. */
export function TrashDayRows({ day: { date, units, fileCount } }: { day: TrashDay }) {
  const { t } = useI18n();
  const shownDate = useFileStore((state) => state.activeTrashDate);
  const shownUnit = useFileStore((state) => state.activeTrashUnit);
  const { setActiveTrashDate, setActiveTrashUnit } = useFileStore.getState();
  const [isDeleting, setIsDeleting] = useState(false);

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
          <IconButton icon={X} label={t('folder.deleteDate')} onClick={() => setIsDeleting(true)} />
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
      {isDeleting && (
        <DeletionQuestion
          text={t('folder.permanentDateConfirm', { count: fileCount, date })}
          onDelete={() => deleteForGood(units.map(({ trashUnitId }) => trashUnitId))}
          onClose={() => setIsDeleting(false)}
        />
      )}
    </>
  );
}

async function deleteForGood(unitIds: readonly string[]): Promise<void> {
  try {
    for (const unitId of unitIds) await window.vexaAPI.trashPermanentDelete('unit', unitId);
  } catch (error) {
    reportFailure(error);
  }
  // Some may be gone even then.
  await useFileStore.getState().loadTrashData();
}
