import { Buttons } from './Buttons.tsx';
import { Feedback } from './Feedback.tsx';
import styles from './Gallery.module.css';
import { InfoPanel } from './InfoPanel.tsx';
import { Overlays } from './Overlays.tsx';
import { Settings } from './Settings.tsx';

/** Every base control in every state, for whoever changes one. */
export function Gallery() {
  return (
    <div className={styles.gallery}>
      {(['dark', 'light'] as const).map((theme) => (
        <main key={theme} className={styles.side} data-theme={theme}>
          <Buttons />
          <Overlays id={theme} />
          <Feedback />
          <div className={styles.panels}>
            <Settings />
            <InfoPanel />
            <Settings language="ja" />
            <Settings language="ko" />
          </div>
        </main>
      ))}
    </div>
  );
}
