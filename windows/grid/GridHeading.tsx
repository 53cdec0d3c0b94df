import { useI18n } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import { tooltipWhenCut } from '../ui/index.ts';
import styles from './FileGrid.module.css';

/** What the grid shows: which folder, how many files, of which kind. */
export function GridHeading({ fileCount }: { fileCount: number }) {
  const { t } = useI18n();
  const trashMode = useFileStore((store) => store.trashMode);
  const activeFolder = useFileStore((store) => store.activeFolder);
  const mediaMode = useFileStore((store) => store.mediaMode);
  const folderName = activeFolder === null ? t('folder.all') : nameOfFolder(activeFolder);
  return (
    <header className={styles.heading}>
      <h2 className={styles.title} {...tooltipWhenCut}>
        {trashMode ? t('folder.trash') : folderName}
      </h2>
      <span>{t('common.fileCount', { count: fileCount })}</span>
      <span className={styles.mode}>{mediaMode.toUpperCase()}</span>
    </header>
  );
}

/** Unlike elsewhere, the root of a drive goes by its letter alone. */
const nameOfFolder = (folderPath: string) => folderPath.split(/[/\\]/).findLast(Boolean) ?? folderPath;
