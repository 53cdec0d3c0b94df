import type { ReactNode } from 'react';
import styles from './Segments.module.css';

/** Joins a few buttons that show with `aria-pressed` what is chosen. They share the width. */
export function Segments({ children }: { children: ReactNode }) {
  return <div className={styles.segments}>{children}</div>;
}
