import type { ComponentProps } from 'react';
import styles from './Choice.module.css';

interface ChoiceProps extends ComponentProps<'button'> {
  isChosen: boolean;
}

/** One of a few small buttons that shows whether it is the one in force. `--choice-color` replaces the accent. */
export function Choice({ isChosen, ...button }: ChoiceProps) {
  return <button type="button" className={styles.choice} aria-pressed={isChosen} {...button} />;
}
