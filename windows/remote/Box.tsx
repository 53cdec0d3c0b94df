import type { ReactNode } from 'react';
import { useI18n } from '../i18n/index.ts';
import styles from './RemotePanel.module.css';
import type { SaveState } from './useStoredSettings.ts';

interface BoxProps {
  title: string;
  /** Stands at the right of the title while nothing is being saved. */
  summary: string;
  saveState?: SaveState;
  children: ReactNode;
}

export function Box({ title, summary, saveState = 'idle', children }: BoxProps) {
  const { t } = useI18n();
  return (
    <section className={styles.box} aria-label={title}>
      <header>
        <h3>{title}</h3>
        <output data-tone={saveState === 'saved' && 'good'}>
          {saveState === 'idle' ? summary : t(`remote.${saveState}`)}
        </output>
      </header>
      {children}
    </section>
  );
}
