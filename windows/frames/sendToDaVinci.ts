import { parseCreationTimeToEpochMs } from '../../common/metadata/captureTime.ts';
import type { ClipForDaVinci } from '../../common/video/frameExtraction.ts';
import type { CommandContext } from '../commands/index.ts';
import { showAlert, showConfirm } from '../dialogs/index.ts';

/** The cards from whose menus a send is under way. */
const sending = new Set<string | undefined>();

export const isSendingToDaVinci = ({ file }: CommandContext) => sending.has(file?.filePath);

/** Puts the targets on a new timeline of the project that is open in Resolve. */
export async function sendToDaVinci(context: CommandContext): Promise<void> {
  const clips = clipsForDaVinci(context);
  sending.add(context.file?.filePath);
  try {
    const isConfirmed = await showConfirm({
      text: (t) => t('file.sendDavinciConfirm', { count: clips.length }),
      action: 'file.sendDavinci',
    });
    if (!isConfirmed) return;
    const answer = await window.vexaAPI.sendToDaVinci(clips);
    console.log('DaVinci result:', answer);
    if (!answer.success) void showAlert({ text: () => `DaVinci Resolve: ${answer.error}` });
  } finally {
    sending.delete(context.file?.filePath);
  }
}

/** In the order in which they were shot, each with its own LUT. The global LUT is for viewing only. */
function clipsForDaVinci({ store, targets }: CommandContext): ClipForDaVinci[] {
  const { files, fileLuts, fileMetadataMap } = store;
  const online = new Set(files.filter((file) => !file.isOffline).map((file) => file.filePath));
  const timeOf = (filePath: string) =>
    parseCreationTimeToEpochMs(fileMetadataMap.get(filePath)?.creationTime) ?? 0;
  return targets
    .filter((filePath) => online.has(filePath))
    .toSorted((one, other) => timeOf(one) - timeOf(other))
    .map((filePath) => ({ filePath, lutPath: fileLuts.get(filePath) }));
}
