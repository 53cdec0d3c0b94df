import { thumbOrientationStyle } from '../../common/metadata/orientation.ts';
import type { DialogFile } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { useFileStore, useThumbnail } from '../state/index.ts';
import { tooltipWhenCut } from '../ui/index.ts';
import styles from './DialogFileList.module.css';

/** Nobody looks through more of them in a dialog. */
const MAX_FILES_SHOWN = 60;

/** The files that a dialog is about, with their thumbnails. */
export function DialogFileList({ files }: { files: readonly DialogFile[] }) {
  if (files.length === 0) return null;
  return (
    <ul className={styles.files}>
      {files.slice(0, MAX_FILES_SHOWN).map((file) => (
        <File key={file.filePath} file={file} />
      ))}
      {files.length > MAX_FILES_SHOWN && <li className={styles.more}>+{files.length - MAX_FILES_SHOWN}</li>}
    </ul>
  );
}

function File({ file: { filePath, fileName, reason } }: { file: DialogFile }) {
  const { t } = useI18n();
  const { thumbnail, preRotated } = useThumbnail(filePath);
  const orientation = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(filePath)?.orientation);
  const turn = thumbOrientationStyle(orientation, preRotated);
  return (
    <li className={styles.file}>
      <div className={styles.picture}>
        {thumbnail && (
          <img src={thumbnail} alt="" data-lying={turn?.isLying} style={{ transform: turn?.transform }} />
        )}
      </div>
      <span className={styles.name} {...tooltipWhenCut}>
        {fileName}
      </span>
      {reason && <span className={styles.reason}>{t(reason)}</span>}
    </li>
  );
}
