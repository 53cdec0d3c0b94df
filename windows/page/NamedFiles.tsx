import { useI18n } from '../i18n/index.ts';
import type { NamedFile } from '../messages/index.ts';
import { useThumbnail } from '../state/index.ts';
import { tooltipWhenCut } from '../ui/index.ts';
import styles from './NamedFiles.module.css';

/** Nobody looks through more of them in a dialog. */
const MOST = 60;

/** Which files a message is about, as photographers know them. */
export function NamedFiles({ files }: { files: readonly NamedFile[] }) {
  if (files.length === 0) return null;
  return (
    <ul className={styles.files}>
      {files.slice(0, MOST).map((file) => (
        <File key={file.filePath} file={file} />
      ))}
      {files.length > MOST && <li className={styles.more}>+{files.length - MOST}</li>}
    </ul>
  );
}

function File({ file: { filePath, fileName, reason } }: { file: NamedFile }) {
  const { t } = useI18n();
  const { thumbnail } = useThumbnail(filePath);
  return (
    <li className={styles.file}>
      <div className={styles.picture}>{thumbnail && <img src={thumbnail} alt="" />}</div>
      <span className={styles.name} {...tooltipWhenCut}>
        {fileName}
      </span>
      {reason && <span className={styles.reason}>{t(reason)}</span>}
    </li>
  );
}
