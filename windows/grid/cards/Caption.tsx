import type { DisplayFileEntry } from '../../state/index.ts';
import { tooltipWhenCut } from '../../ui/index.ts';
import styles from './FileCard.module.css';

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

const MIB = 2 ** 20;
const GIB = 2 ** 30;

/** The size of a file as its card has room for it: 1.5GB, 52MB. */
export function formatSize(bytes: number): string {
  return bytes >= GIB ? `${(bytes / GIB).toFixed(1)}GB` : `${Math.round(bytes / MIB)}MB`;
}
