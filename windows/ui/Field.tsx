import type { ReactNode } from 'react';
import styles from './Field.module.css';

export interface Labelled {
  label: string;
  /** For when the context makes the purpose clear; the label then stays for screen readers. */
  isLabelHidden?: boolean;
}

/** The row of a control in a panel: its label on the left, the control on the right. */
export function Field({ label, isLabelHidden, children }: Labelled & { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children.
    <label className={styles.field}>
      <span className={isLabelHidden ? styles.hiddenLabel : styles.label}>{label}</span>
      {children}
    </label>
  );
}
