import { partition, uniq } from 'es-toolkit';
import type { LightroomUploadResult } from '../../bridge/contract/lightroom.ts';
import type { CommandContext } from '../commands/index.ts';
import { showAlert, showConfirm } from '../dialogs/index.ts';
import type { Translate } from '../i18n/index.ts';

/** Sends the files behind the targets as they are on disk: no edit goes with them, and no clip. */
export async function sendToLightroom({ store, targets }: CommandContext): Promise<void> {
  const listed = new Set(
    store.files.filter((file) => file.mediaType === 'still').map((file) => file.filePath),
  );
  const sources = uniq(targets.map(store.resolveVariantSourcePath));
  const [stills, clips] = partition(sources, (filePath) => listed.has(filePath));
  if (stills.length === 0) return showAlert({ text: (t) => t('file.noStillSelection') });

  const isWanted = await showConfirm({
    text: (t) =>
      t('file.sendLightroomConfirm', {
        count: stills.length,
        skip: clips.length > 0 ? `\n${t('file.videoSkip', { count: clips.length })}` : '',
      }),
    action: 'file.sendLightroom',
  });
  if (!isWanted) return;
  const result = await window.vexaAPI.lightroomUpload(stills);
  await showAlert({ text: (t) => reportOf(result, t) });
}

export function reportOf(result: LightroomUploadResult, t: Translate): string {
  const skip = result.skippedCount > 0 ? t('file.duplicateSkip', { count: result.skippedCount }) : '';
  if (result.success) return t('file.lightroomSent', { count: result.uploadedCount, skip });
  const error = result.error || t('file.failedCount', { count: result.failedPaths.length });
  return t('file.lightroomFailed', { error, skip });
}
