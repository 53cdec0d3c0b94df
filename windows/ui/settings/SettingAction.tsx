import { type ReactNode, useId } from 'react';
import styles from './settings.module.css';

interface SettingActionProps {
  title: string;
  help: string;
  /** `danger` destroys what can't be had again, `warning` what can. */
  tone?: 'warning' | 'danger';
  disabled?: boolean;
  onClick: () => void;
  /** Shown below the help, such as its progress. */
  children?: ReactNode;
}

/** A wide button that says what it does. */
export function SettingAction({ title, help, tone, children, ...button }: SettingActionProps) {
  const helpId = useId();
  return (
    <button type="button" className={styles.action} aria-label={title} aria-describedby={helpId} {...button}>
      <strong data-tone={tone}>{title}</strong>
      <span id={helpId}>{help}</span>
      {children}
    </button>
  );
}
