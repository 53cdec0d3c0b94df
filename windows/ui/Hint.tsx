import type { ReactNode } from 'react';
import styles from './Hint.module.css';

/** A line that explains the control above it. `isLead` for the sentence that says what to do. */
export const Hint = ({ isLead, children }: { isLead?: boolean; children: ReactNode }) => (
  <p className={styles.hint} data-lead={isLead}>
    {children}
  </p>
);
