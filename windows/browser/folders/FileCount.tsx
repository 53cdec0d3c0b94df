/*
 * Writes the plain total when the filters hide nothing, and otherwise both numbers. The refresh
 * button leaves the actual work to the caller. It is outside the tab order, as are the tree rows
 * around it.
 */
import { RefreshCw } from 'lucide-react';
import type { MouseEvent } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { IconButton } from '../../ui/index.ts';
import styles from './FileCount.module.css';

interface FileCountProps {
  total: number;
  filtered: number;
  refreshLabel: string;
  onRefresh: () => void;
}

/** How many files a row stands for, with a button to look for changes while the pointer is over the row. */
export function FileCount({ total, filtered, refreshLabel, onRefresh }: FileCountProps) {
  const { t } = useI18n();
  // One flag covers the whole library, so a scan of one folder disables the button in the other
  // rows too.
  const isScanning = useFileStore((state) => state.isScanning);
  const refresh = (event: MouseEvent) => {
    // The row around the button reacts to clicks as well. Without this, a refresh would also
    // change the folder that is shown.
    event.stopPropagation();
    onRefresh();
  };
  return (
    <div className={styles.line}>
      {filtered === total
        ? t('common.fileCount', { count: total })
        : t('common.filteredFileCount', { filtered, total })}
      <span className={styles.refresh}>
        <IconButton
          icon={RefreshCw}
          label={refreshLabel}
          tabIndex={-1}
          disabled={isScanning}
          onClick={refresh}
        />
      </span>
    </div>
  );
}
