import type { ReactNode } from 'react';
import { tooltipWhenCut } from './tooltip.ts';
import styles from './ValueRow.module.css';

interface ValueRowProps {
  label: string;
  /** A button that explains the fact, after its name. */
  help?: ReactNode;
  children: ReactNode;
}

/** A fact about a picture: its name on the left, its value on the right, cut to one line when it is long. */
export function ValueRow({ label, help, children }: ValueRowProps) {
  return (
    <dl className={styles.row}>
      <dt className={styles.label}>
        {label}
        {help}
      </dt>
      <dd className={styles.value} {...tooltipWhenCut}>
        {children}
      </dd>
    </dl>
  );
}
