import styles from './ProgressBar.module.css';

interface ProgressBarProps {
  /** What is being done, for screen readers. */
  label: string;
  /** The finished share from 0 to 1. */
  share: number;
}

export function ProgressBar({ label, share }: ProgressBarProps) {
  return <progress className={styles.bar} aria-label={label} value={share} />;
}
