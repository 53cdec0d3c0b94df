/*
 * Lets the user choose an appearance for each of three surfaces. The rows keep no state of their
 * own: each takes the choice and its result from useAppearance, and a press goes back through
 * `setSurfaceAppearance`.
 */
import { UI_APPEARANCE_PREFERENCES } from '../../../common/settings/appearance.ts';
import { type AppearanceSurface, useAppearance } from '../../appearance/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { SettingBlock, SettingHelp } from '../../ui/index.ts';
import styles from './AppearanceBlock.module.css';

export function AppearanceBlock() {
  const { t } = useI18n();
  return (
    <SettingBlock title={t('app.settings.appearance.title')} help={t('app.settings.appearance.help')} isWide>
      <SurfaceRow surface="thumbnail" />
      <SurfaceRow surface="preview" />
      <SurfaceRow surface="edit" />
    </SettingBlock>
  );
}

/**
 * Deals with two values: the preference, which may be `system`, and the appearance that comes of
 * it. The pressed button follows the preference; the result is spelled out only under `system`,
 * where the choice alone doesn't tell it. A swatch leaves out the theme that its option excludes,
 * so `light` and `dark` draw one part and `system` draws both.
 */
function SurfaceRow({ surface }: { surface: AppearanceSurface }) {
  const { t } = useI18n();
  const { surfacePreferences, surfaceAppearances, setSurfaceAppearance } = useAppearance();
  const label = t(`app.settings.appearance.${surface}`);
  const appearance = t(`app.settings.appearance.${surfaceAppearances[surface]}`);
  return (
    <div className={styles.row}>
      <div>
        {label}
        {surfacePreferences[surface] === 'system' && (
          <SettingHelp>{t('app.settings.appearance.current', { appearance })}</SettingHelp>
        )}
      </div>
      <fieldset className={styles.options} aria-label={label}>
        {UI_APPEARANCE_PREFERENCES.map((option) => (
          <button
            key={option}
            type="button"
            aria-pressed={option === surfacePreferences[surface]}
            onClick={() => inBackground(setSurfaceAppearance(surface, option))}
          >
            <span className={styles.swatch}>
              {option !== 'dark' && <span data-theme="light" />}
              {option !== 'light' && <span data-theme="dark" />}
            </span>
            {t(`app.settings.appearance.${option}`)}
          </button>
        ))}
      </fieldset>
    </div>
  );
}
