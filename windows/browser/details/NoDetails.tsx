import { CircleAlert, Unplug } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { type DisplayFileEntry, useFileStore } from '../../state/index.ts';
import { Button, EmptyState } from '../../ui/index.ts';
import { isFileOffline } from './isFileOffline.ts';
import { loadSelectedFileMetadata } from './loadSelectedFileMetadata.ts';

/** Explains why a file has no metadata, and what the user can do about it. */
export function NoDetails({ file }: { file: DisplayFileEntry }) {
  const { t } = useI18n();
  const isOffline = useFileStore((state) => isFileOffline(state, file));
  return (
    <EmptyState
      icon={isOffline ? Unplug : CircleAlert}
      title={t(isOffline ? 'metadata.offline' : 'metadata.failed')}
      hint={t(isOffline ? 'metadata.reconnect' : 'metadata.retryHint')}
    >
      <Button disabled={isOffline} onClick={() => loadSelectedFileMetadata(file, { forceRefresh: true })}>
        {t('metadata.retry')}
      </Button>
      <Button
        kind="danger"
        disabled={isOffline}
        onClick={() => loadSelectedFileMetadata(file, { forceRefresh: true, clearCache: true })}
      >
        {t('metadata.reload')}
      </Button>
    </EmptyState>
  );
}
