import { CircleCheck, TriangleAlert } from 'lucide-react';
import { useEffect } from 'react';
import { nameOf } from '../../../common/base/paths.ts';
import type { ScanMode, ScanWarning } from '../../../common/library/scan.ts';
import { useI18n } from '../../i18n/index.ts';
import { startScan, useFileStore } from '../../state/index.ts';
import { Button, Icon, tooltip } from '../../ui/index.ts';
import styles from './ScanRecoveryBanner.module.css';

const RECOVERED_NOTICE_MS = 3000;

/** Names a folder whose scan was incomplete and offers a retry, then briefly confirms its success. */
export function ScanRecoveryBanner() {
  const warnings = useFileStore((state) => state.scanWarnings);
  const message = useFileStore((state) => state.recoveryMessage);
  const setRecoveryMessage = useFileStore((state) => state.setRecoveryMessage);

  useEffect(() => {
    if (!message) return;
    const timer = setTimeout(setRecoveryMessage, RECOVERED_NOTICE_MS, null);
    return () => clearTimeout(timer);
  }, [message, setRecoveryMessage]);

  const newest = warnings.at(-1);
  if (newest) return <Warning warning={newest} others={warnings.length - 1} />;
  if (!message) return null;
  return (
    <div className={styles.banner} data-tone="good" role="status">
      <Icon shape={CircleCheck} />
      {message}
    </div>
  );
}

function Warning({ warning, others }: { warning: ScanWarning; others: number }) {
  const { t } = useI18n();
  const { folderPath, phase, issueCount, deletedFilesSkipped, samplePaths, isRefused } = warning;
  const dismissScanWarning = useFileStore((state) => state.dismissScanWarning);
  const isOffline = useFileStore((state) => state.folderOnlineStatus.get(folderPath) === false);

  const scan = t(phase === 'delta' ? 'scan.delta' : 'scan.full');
  const title = t('scan.incomplete', { scan, folder: nameOf(folderPath) });
  const advice = t(deletedFilesSkipped ? 'scan.dataPreserved' : 'scan.retryRecommended');
  const retry = (mode: ScanMode) => ({
    disabled: isOffline,
    onClick: () => retryScan(warning, mode),
    ...(isOffline && tooltip(t('metadata.reconnect'))),
  });
  return (
    <div className={styles.banner} data-tone="warning" role="alert">
      <Icon shape={TriangleAlert} />
      <div className={styles.texts}>
        <p className={styles.title}>
          {title} {others > 0 && t('scan.otherWarnings', { count: others })}
        </p>
        <p>
          {t('scan.readFailures', { count: issueCount })} {advice}
        </p>
        {isRefused && <p>{t('scan.refusedByMac')}</p>}
        {samplePaths.length > 0 && (
          <p className={styles.example}>{t('scan.example', { paths: samplePaths.join(' / ') })}</p>
        )}
      </div>
      <div className={styles.actions}>
        <Button kind="primary" {...retry('delta')}>
          {t('scan.retryDelta')}
        </Button>
        <Button {...retry('full')}>{t('scan.reloadAll')}</Button>
        <Button onClick={() => dismissScanWarning(folderPath, phase)}>{t('common.close')}</Button>
      </div>
    </div>
  );
}

/** Scans a folder again. Its warning goes: either the scan brings a new one, or the folder has recovered. */
export function retryScan({ folderPath, phase }: ScanWarning, mode: ScanMode): void {
  const { addPendingRecovery, dismissScanWarning } = useFileStore.getState();
  addPendingRecovery(folderPath);
  dismissScanWarning(folderPath, phase);
  startScan([folderPath], mode);
}
