/*
 * Small text blocks shared by the import and organize views: a notice, a busy line and a list of
 * errors.
 */
import { plainReason } from '../i18n/index.ts';
import { ProgressRing, TextWithSign } from '../ui/index.ts';
import styles from './Notice.module.css';

/** A line that explains or, with a tone, warns or tells of a failure. */
export function Notice({ tone, children }: { tone?: 'warning' | 'danger'; children: string }) {
  // The alert role makes screen readers announce a failure at once; other notices don't interrupt.
  return (
    <p className={styles.notice} data-tone={tone} role={tone === 'danger' ? 'alert' : undefined}>
      <TextWithSign text={children} />
    </p>
  );
}

export function Busy({ label }: { label: string }) {
  return (
    <p className={styles.busy}>
      <ProgressRing label={label} />
      {label}
    </p>
  );
}

export function ErrorLines({ lines }: { lines: readonly string[] }) {
  // HTML folds `\n` into a space by default, so the lines stay apart only as long as the `errors`
  // style preserves breaks.
  return <div className={styles.errors}>{lines.map(plainReason).join('\n')}</div>;
}
