import type { ReactNode } from 'react';
import { tooltipWhenCut } from './tooltip.ts';
import styles from './ValueRow.module.css';

/** A fact about a picture: its name on the left, its value on the right, cut to one line when it is long. */
export function ValueRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <dl className={styles.row}>
      <dt className={styles.label}>{label}</dt>
      <dd className={styles.value} {...tooltipWhenCut}>
        {children}
      </dd>
    </dl>
  );
}
