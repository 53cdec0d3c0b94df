import type { DisplayFileEntry } from '../../state/index.ts';
import { Caption } from './Caption.tsx';
import styles from './FileCard.module.css';

/** A cheap placeholder for a card during fast scrolling. It loads nothing. */
export function PlaceholderCard({ file }: { file: DisplayFileEntry }) {
  return (
    <article className={styles.card}>
      <div className={styles.picture} data-kind={file.mediaType}>
        <span className={styles.placeholder}>{kindOf(file)}</span>
      </div>
      <Caption file={file} />
    </article>
  );
}

/** What a card shows of a file until its picture is there. */
export const kindOf = ({ extension }: DisplayFileEntry) => extension.replace('.', '').toUpperCase();
