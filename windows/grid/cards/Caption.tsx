import type { DisplayFileEntry } from '../../state/index.ts';
import { tooltipWhenCut } from '../../ui/index.ts';
import styles from './FileCard.module.css';
import { formatSize } from './formatSize.ts';

export function Caption({ file }: { file: DisplayFileEntry }) {
  return (
    <footer className={styles.caption} data-kind={file.mediaType}>
      <span className={styles.name} {...tooltipWhenCut}>
        {file.fileName}
      </span>
      <span className={styles.size}>{formatSize(file.fileSize)}</span>
    </footer>
  );
}
