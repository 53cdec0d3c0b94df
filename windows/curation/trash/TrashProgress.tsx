import { useEffect, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { ProgressRing } from '../../ui/index.ts';
import type { TrashOperation } from './changeTrash.ts';
import styles from './TrashProgress.module.css';

/** The current operation and its file count. Only moves to the trash report progress. */
export function TrashProgress({ operation: { name, fileCount } }: { operation: TrashOperation }) {
  const { t } = useI18n();
  const progress = useMoveProgress();
  const { current, total } = name === 'file.moveTrash' && progress ? progress : { total: fileCount };
  return (
    <div className={styles.progress} role="status">
      <ProgressRing label={t(name)} share={current && current / total} />
      <span>{t(name)}</span>
      <span className={styles.count}>
        {current
          ? t('common.filteredFileCount', { filtered: current, total })
          : t('common.fileCount', { count: total })}
      </span>
    </div>
  );
}

const SHOWN_EVERY_MS = 100;

/** How far the last move has come. Not every report is shown, since thousands of files can be moved within a second. */
function useMoveProgress() {
  const [progress, setProgress] = useState<{ current: number; total: number }>();
  useEffect(() => {
    let shownAt = 0;
    return window.vexaAPI.onTrashMoveProgress((latest) => {
      if (performance.now() - shownAt < SHOWN_EVERY_MS) return;
      shownAt = performance.now();
      setProgress(latest);
    });
  }, []);
  return progress;
}
