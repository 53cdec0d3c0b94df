import type { DisplayFileEntry } from '../../state/index.ts';
import { RatingStars } from '../../still/index.ts';
import { codecBadge } from './codecBadges.ts';
import styles from './FileHeading.module.css';

/** Which file the details are about, and how it is rated. */
export function FileHeading({ file }: { file: DisplayFileEntry }) {
  const { label, color, textColor } = codecBadge(file.codecType);
  return (
    <header className={styles.heading}>
      <h2 className={styles.name}>{file.fileName}</h2>
      <div className={styles.marks}>
        <span className={styles.badge} style={{ backgroundColor: color, color: textColor }}>
          {label}
        </span>
        <RatingStars filePath={file.filePath} />
      </div>
    </header>
  );
}
