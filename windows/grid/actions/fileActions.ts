import { Mutex } from 'es-toolkit';
import { withLock } from '../../../common/base/withLock.ts';
import type { CommandContext } from '../../commands/index.ts';
import { withStackMembers } from '../../curation/index.ts';
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { invalidateThumbnailCache, useFileStore, withoutPaths } from '../../state/index.ts';
import { sourcePathOf } from '../cards/useCardFacts.ts';
import { metadataSummary } from './metadataSummary.ts';

/** The files behind the targets, each once: an edit variant is no file of its own. */
const sourcesOf = ({ store, targets }: CommandContext) => [
  ...new Set(targets.map(store.resolveVariantSourcePath)),
];

/** For pasting into another application. */
export async function copyFiles(context: CommandContext): Promise<void> {
  const answer = await window.vexaAPI.copyFilesToClipboard(sourcesOf(context));
  if (answer.ok) return;
  console.warn('[copy-clipboard] failed:', answer.error);
  await showAlert({ text: (t) => t('file.copyFailed') });
}

export function showInFolder({ file }: CommandContext): void {
  if (file) window.vexaAPI.showInFinder(sourcePathOf(file));
}

export async function copyMetadata({ store, file }: CommandContext): Promise<void> {
  const metadata = file && store.fileMetadataMap.get(sourcePathOf(file));
  if (metadata) await navigator.clipboard.writeText(metadataSummary(metadata, file.mediaType));
}

/** Regenerates the thumbnails, with edits that were pasted and never drawn, and reads the metadata again. */
export async function rescanFiles(context: CommandContext): Promise<void> {
  const filePaths = sourcesOf(context);
  invalidateThumbnailCache(filePaths);
  await window.vexaAPI.clearMetadataCache(filePaths);
  await window.vexaAPI.regenerateThumbnails(filePaths);
  window.vexaAPI.batchLoadMetadata(filePaths);
  const edited = filePaths.filter((filePath) => context.store.editedFilePaths.has(filePath));
  if (edited.length > 0) await withLock(rescans, () => drawEdits(edited));
}

const rescans = new Mutex();

/** A RAW file takes seconds, so the status bar shows how far this is, and lets the user end it. */
async function drawEdits(filePaths: readonly string[]): Promise<void> {
  const { getState, setState } = useFileStore;
  const report = (current: number) => setState({ drawnEdits: { current, total: filePaths.length } });
  report(0);
  try {
    const { drawStoredEdit } = await import('../../editor/index.ts');
    for (const [index, filePath] of filePaths.entries()) {
      await drawStoredEdit(filePath);
      if (!getState().drawnEdits) return;
      report(index + 1);
    }
  } finally {
    setState({ drawnEdits: null });
  }
}

export const targetsWithGpx = ({ store, targets }: Pick<CommandContext, 'store' | 'targets'>) =>
  withStackMembers(targets, store).filter((filePath) => store.gpxFilePaths.has(filePath));

/** Takes positions away that came from GPX tracks. Those that the camera recorded show again. */
export async function removeGpx({ targets }: CommandContext): Promise<void> {
  const isWanted = await showConfirm({
    text: (t) => t('file.removeGpxConfirm'),
    action: 'file.removeGpx',
    isIrreversible: true,
  });
  const filePaths = targetsWithGpx({ store: useFileStore.getState(), targets });
  if (!isWanted || filePaths.length === 0) return;

  await window.vexaAPI.gpxDelete(filePaths);
  // All at once: with the filter for positions from tracks, each change lists all files anew.
  useFileStore.setState(({ gpxFilePaths }) => ({ gpxFilePaths: withoutPaths(gpxFilePaths, filePaths) }));
  await window.vexaAPI.clearMetadataCache(filePaths);
  window.vexaAPI.batchLoadMetadata(filePaths);
}
