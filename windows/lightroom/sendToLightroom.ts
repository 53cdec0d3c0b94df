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
  const { success, uploadedCount, skippedCount, failedPaths, error } = result;
  const skip = skippedCount > 0 ? t('file.duplicateSkip', { count: skippedCount }) : '';
  const sent = t('file.lightroomSent', { count: uploadedCount, skip });
  const failed = t('file.failedCount', { count: failedPaths.length });
  if (success) return sent;
  // The reason alone would read as if nothing had been sent.
  if (uploadedCount > 0) return [sent, failed, error].filter(Boolean).join('\n');
  return t('file.lightroomFailed', { error: error || failed, skip });
}
