import { mapValues, sum } from 'es-toolkit';
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { SettingAction, SettingBlock } from '../../ui/index.ts';
import { missingItems } from './targets.ts';

export function CacheBlock() {
  const { t } = useI18n();
  const isCompressing = useFileStore((store) => store.compressing);
  const progress = useFileStore((store) => store.compressProgress);
  const progressText = progress
    ? t('app.settings.maintenance.compressingProgress', { ...progress })
    : t('app.settings.maintenance.compressing');
  return (
    <SettingBlock title={t('app.settings.maintenance.cache')}>
      <SettingAction
        title={t('app.settings.maintenance.compress')}
        help={isCompressing ? progressText : t('app.settings.maintenance.compressHelp')}
        disabled={isCompressing}
        onClick={() => inBackground(compressThumbnails())}
      >
        {isCompressing && <span>{t('app.settings.maintenance.backgroundHelp')}</span>}
      </SettingAction>
      <SettingAction
        title={t('app.settings.maintenance.refetch')}
        help={t('app.settings.maintenance.refetchHelp')}
        onClick={() => inBackground(refetchMissing())}
      />
    </SettingBlock>
  );
}

/** Starts the compression. The main window shows its progress and its end, also when the settings are closed. */
async function compressThumbnails(): Promise<void> {
  if (
    !(await showConfirm({
      text: (t) => t('app.settings.maintenance.compressConfirm'),
      action: 'app.common.continue',
    }))
  )
    return;
  useFileStore.getState().setCompressing(true);
  window.vexaAPI.compressThumbnailCache();
}

async function refetchMissing(): Promise<void> {
  const store = useFileStore.getState();
  if (store.metadataProgress > 0 && store.metadataProgress < 1)
    return showAlert({ text: (t) => t('app.settings.maintenance.cacheBusy') });

  const missing = missingItems(store, new Set(await window.vexaAPI.listThumbnailFiles()));
  const counts = mapValues(missing, ({ length }) => length);
  const total = sum(Object.values(counts));
  if (total === 0) return showAlert({ text: (t) => t('app.settings.maintenance.noMissingItems') });
  const isWanted = await showConfirm({
    text: (t) => t('app.settings.maintenance.refetchConfirm', { total, ...counts }),
    action: 'app.common.continue',
  });
  if (!isWanted) return;

  if (counts.metadata > 0) await readAgain(missing.metadata);
  if (counts.thumbnails > 0) window.vexaAPI.batchGenerateThumbnails(missing.thumbnails, true);
  if (counts.scrub > 0) window.vexaAPI.batchGenerateScrub(missing.scrub);
}

async function readAgain(filePaths: string[]): Promise<void> {
  // This request comes first: if it fails, no file is left marked as waiting.
  await window.vexaAPI.clearMetadataCache(filePaths);
  const { markMetadataPending, setMetadataProgress } = useFileStore.getState();
  markMetadataPending(filePaths);
  setMetadataProgress(0);
  window.vexaAPI.batchLoadMetadata(filePaths);
}
