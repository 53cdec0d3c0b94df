import type { ReactNode } from 'react';
import { formatTime } from '../../../common/video/clipTime.ts';
import { plainReason, useI18n } from '../../i18n/index.ts';
import { Button, Dialog, ProgressRing } from '../../ui/index.ts';
import type { Clip } from '../useClip.ts';
import type { Extraction } from '../useExtraction.ts';
import styles from './ExtractDialog.module.css';
import { ProcessingPath } from './ProcessingPath.tsx';

interface ExtractDialogProps {
  clip: Clip;
  path: 'kivo' | 'davinci';
  extraction: Extraction;
  /** What the action will do. */
  summary?: string;
  /** The main button; missing while there is nothing to extract yet. */
  action?: { label: string; isReady: boolean; run: () => void };
  onClose: () => void;
  children: ReactNode;
}

/** What both panels have around their own controls. */
export function ExtractDialog({
  clip,
  path,
  extraction,
  summary,
  action,
  onClose,
  children,
}: ExtractDialogProps) {
  const { t } = useI18n();
  const { file, fileMeta, timing } = clip;
  const facts = [fileMeta?.resolution, fileMeta?.fps && `${fileMeta.fps}fps`, formatTime(timing.durationSec)];
  return (
    <Dialog
      title={t('videoExtract.title')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      actions={
        <div className={styles.footer}>
          {extraction.isRunning && <ProgressRing label={t('common.processing')} />}
          <Status summary={summary} extraction={extraction} />
          <Button onClick={onClose}>{t('common.close')}</Button>
          {action && (
            <Button kind="primary" disabled={extraction.isRunning || !action.isReady} onClick={action.run}>
              {extraction.isRunning ? t('common.processing') : action.label}
            </Button>
          )}
        </div>
      }
    >
      <div className={styles.content}>
        <p className={styles.clip}>
          <strong>{file.fileName}</strong>
          {facts.filter(Boolean).join(' / ')}
        </p>
        <ProcessingPath file={file} path={path} />
        {children}
      </div>
    </Dialog>
  );
}

function Status({
  summary,
  extraction: { progress, result },
}: Pick<ExtractDialogProps, 'summary' | 'extraction'>) {
  const { t } = useI18n();
  return (
    <div className={styles.status}>
      <p>{summary}</p>
      <p role="status" data-success={result?.success}>
        {!result && progress}
        {result?.success === true && t('extract.complete', { count: result.totalFrames })}
        {result?.success === false && t('common.error', { error: plainReason(result.error) })}
      </p>
    </div>
  );
}

/** The picture beside its settings, so that it stays in view while they change. */
export function Columns({ picture, children }: { picture: ReactNode; children: ReactNode }) {
  return (
    <div className={styles.columns}>
      <div>{picture}</div>
      <div>{children}</div>
    </div>
  );
}
