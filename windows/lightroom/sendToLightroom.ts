import { partition, uniq } from 'es-toolkit';
import type { CommandContext } from '../commands/index.ts';
import { showAlert, showConfirm } from '../dialogs/index.ts';
import { reportOf } from './report.ts';
import { resumeWhenReachable } from './resumeUploads.ts';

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
  resumeWhenReachable(result);
  await showAlert({ text: (t) => reportOf(result, t) });
}
