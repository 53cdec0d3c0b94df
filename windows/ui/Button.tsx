import type { ComponentProps } from 'react';
import styles from './Button.module.css';

interface ButtonProps extends ComponentProps<'button'> {
  /** `primary` is the main action of a dialog or panel; `danger` destroys something. */
  kind?: 'normal' | 'primary' | 'danger';
}

export function Button({ kind = 'normal', ...button }: ButtonProps) {
  return <button type="button" className={styles.button} data-kind={kind} {...button} />;
}
