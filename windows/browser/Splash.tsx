import { useI18n } from '../i18n/index.ts';
import { getMetadataOverallProgress, useFileStore } from '../state/index.ts';
import { ProgressRing } from '../ui/index.ts';
import { AppIcon } from './AppIcon.tsx';
import { useMovingRoot } from './details/index.ts';
import styles from './Splash.module.css';

/** Covers the window until the library is there. */
export function Splash() {
  const { t } = useI18n();
  const label = t('app.splash.checkingFolders');
  return (
    <div className={styles.splash} data-theme="dark">
      <AppIcon size={128} label="Kivo Mediascope" />
      <h1 className={styles.name}>Kivo Mediascope</h1>
      <p className={styles.step}>
        <ProgressRing label={label} />
        {label}
      </p>
      <SplashProgress />
    </div>
  );
}

function SplashProgress() {
  const { t } = useI18n();
  const foundCount = useFileStore(({ isScanning, files }) => (isScanning ? files.length : undefined));
  const { total, loaded, pending } = useFileStore(getMetadataOverallProgress);
  const moving = useMovingRoot();
  return (
    <div className={styles.progress}>
      {moving && <p>{t('app.common.rootMoving', { ...moving })}</p>}
      {foundCount !== undefined && <p>{t('app.splash.scanning', { count: foundCount })}</p>}
      {total > 0 && (
        <p>
          {t('app.splash.metadata', { loaded, total })}
          {pending > 0 && ` · ${t('app.splash.pending', { count: pending })}`}
        </p>
      )}
    </div>
  );
}
