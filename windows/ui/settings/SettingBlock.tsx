import type { ReactNode } from 'react';
import { TextWithSign } from '../TextWithSign.tsx';
import styles from './settings.module.css';

interface SettingBlockProps {
  title?: string;
  isBeta?: boolean;
  help?: string;
  /** Takes both columns of the settings dialog. */
  isWide?: boolean;
  children: ReactNode;
}

/** Settings that belong together, in a frame. */
export function SettingBlock({ title, isBeta, help, isWide, children }: SettingBlockProps) {
  return (
    <section className={styles.block} data-wide={isWide} aria-label={title}>
      {title && (
        <h4 className={styles.title}>
          {title}
          {isBeta && <span className={styles.badge}>β</span>}
        </h4>
      )}
      {help && <SettingHelp>{help}</SettingHelp>}
      {children}
    </section>
  );
}

export const SettingHelp = ({ children }: { children: ReactNode }) => (
  <p className={styles.help}>{children}</p>
);

/** Settings that depend on the one above them. */
export const SettingIndent = ({ children }: { children: ReactNode }) => (
  <div className={styles.indent}>{children}</div>
);

/** Buttons and short texts side by side. */
export const SettingLine = ({ children }: { children: ReactNode }) => (
  <div className={styles.line}>{children}</div>
);

/** What a check has found, or why something was refused. */
export function SettingNote({ tone, children }: { tone: 'good' | 'warning' | 'danger'; children: string }) {
  return (
    <p className={styles.note} data-tone={tone} role={tone === 'danger' ? 'alert' : 'status'}>
      <TextWithSign text={children} />
    </p>
  );
}
