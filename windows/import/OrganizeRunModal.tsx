/*
 * Starts organizing when the dialog mounts and follows the run to its end. `runOrganize` reports
 * through `setRun`, and `Progress` turns the current phase into a busy line, a notice, a progress
 * bar or the report. The dialog is locked only during `applying`, so it can still be closed while
 * the run is being prepared.
 */
import { useEffect, useState } from 'react';
import { useI18n } from '../i18n/index.ts';
import { Button, Dialog } from '../ui/index.ts';
import { Busy, Notice } from './Notice.tsx';
import styles from './OrganizeRunModal.module.css';
import { type OrganizeRun, runOrganize } from './runOrganize.ts';
import { TransferProgress } from './TransferProgress.tsx';
import { TransferReport } from './TransferReport.tsx';

/** Organizes once, as soon as it is opened, and tells how that went. */
export function OrganizeRunModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const [run, setRun] = useState<OrganizeRun>({ phase: 'loading' });
  // The empty dependency list ties one run to one mount; a dependency here would start another run
  // whenever it changed. What `runOrganize` returns becomes the cleanup on unmount.
  useEffect(() => runOrganize(setRun), []);
  const isApplying = run.phase === 'applying';
  return (
    <Dialog
      title={t('organize.title')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      isLocked={isApplying}
      actions={
        <Button autoFocus disabled={isApplying} onClick={onClose}>
          {t('common.close')}
        </Button>
      }
    >
      <div className={styles.content}>
        <Progress run={run} />
      </div>
    </Dialog>
  );
}

function Progress({ run }: { run: OrganizeRun }) {
  const { t } = useI18n();
  // Switching on `phase` narrows the type, so `count`, `error`, `plan` and `result` can be read
  // just in the cases that carry them.
  switch (run.phase) {
    case 'loading':
      return <Busy label={t('organize.preparing')} />;
    case 'misconfigured':
      return <Notice tone="danger">{t('organize.missingSettings')}</Notice>;
    case 'pending':
      return <Notice tone="warning">{t('organize.deferred', { count: run.count })}</Notice>;
    case 'applying':
      return <TransferProgress label={t('organize.running')} />;
    case 'failed':
      return <Notice tone="danger">{run.error}</Notice>;
    case 'done':
      return <TransferReport kind="organize" plan={run.plan} result={run.result} />;
  }
}
