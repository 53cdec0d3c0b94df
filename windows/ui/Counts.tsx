import styles from './Counts.module.css';

/** A row of tiles that sum up a list. */
export function Counts({ counts }: { counts: readonly { label: string; count: number | string }[] }) {
  return (
    <dl className={styles.counts}>
      {counts.map(({ label, count }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{count}</dd>
        </div>
      ))}
    </dl>
  );
}
