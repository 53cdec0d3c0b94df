import styles from './ProgressRing.module.css';

interface ProgressProps {
  /** What is being done, for screen readers. */
  label: string;
  /** The finished share from 0 to 1; without it the ring turns. */
  share?: number;
}

export function ProgressRing({ label, share }: ProgressProps) {
  return (
    <svg
      viewBox="0 0 16 16"
      className={styles.ring}
      data-turning={share === undefined}
      role="progressbar"
      aria-label={label}
      aria-valuenow={share === undefined ? undefined : Math.round(share * 100)}
    >
      <circle cx="8" cy="8" r="6" />
      <circle cx="8" cy="8" r="6" pathLength="1" strokeDasharray={`${share ?? 0.3} 1`} />
    </svg>
  );
}
