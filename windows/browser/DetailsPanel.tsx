import type { ReactNode } from 'react';
import styles from './DetailsPanel.module.css';

/** The column on the right, about the selected file. */
export function DetailsPanel({ children }: { children?: ReactNode }) {
  return <aside className={styles.details}>{children}</aside>;
}
