/*
 * Lays out the settings dialog from one list, SETTINGS_SECTION_ITEMS. It yields both the contents
 * buttons and the sections, so the two have the same order and neither can lack an item of the
 * other. A button finds its section through `data-section`, which carries the item's id; the same
 * id ends the translation key of the heading.
 */
import { useRef } from 'react';
import { useI18n } from '../i18n/index.ts';
import { Dialog } from '../ui/index.ts';
import styles from './SettingsPanel.module.css';
import { SETTINGS_SECTION_ITEMS } from './sections.tsx';

/** Every preference on one page. Each block loads its own values, afresh at every opening. */
export function SettingsPanel({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const pane = useRef<HTMLDivElement>(null);
  // Does nothing if the pane or the section isn't there. The id stands between double quotes in
  // the selector, so it mustn't contain one.
  const scrollToSection = (id: string) =>
    pane.current?.querySelector(`[data-section="${id}"]`)?.scrollIntoView({ block: 'start' });

  return (
    <Dialog
      title={t('app.settings.title')}
      subtitle={t('app.settings.navigationHelp')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      isLarge
    >
      <div className={styles.columns}>
        <nav className={styles.contents} aria-label={t('app.settings.contents')}>
          <span className={styles.caption}>{t('app.settings.contents')}</span>
          {SETTINGS_SECTION_ITEMS.map(({ id }) => (
            <button key={id} type="button" onClick={() => scrollToSection(id)}>
              {t(`app.settings.section.${id}`)}
            </button>
          ))}
        </nav>
        <div ref={pane} className={styles.pane}>
          {SETTINGS_SECTION_ITEMS.map(({ id, Blocks }) => (
            <div key={id} className={styles.section} data-section={id}>
              <h3 className={styles.heading}>{t(`app.settings.section.${id}`)}</h3>
              <Blocks />
            </div>
          ))}
        </div>
      </div>
    </Dialog>
  );
}
