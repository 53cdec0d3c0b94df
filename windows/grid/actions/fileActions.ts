import type { CommandContext } from '../../commands/index.ts';
import { inBackground, invalidateThumbnailCache, useFileStore } from '../../state/index.ts';
import { sourcePathOf } from '../cards/useCardFacts.ts';
import { metadataSummary } from './metadataSummary.ts';

/** The files behind the targets, each once: an edit variant is no file of its own. */
const sourcesOf = ({ store, targets }: CommandContext) => [
  ...new Set(targets.map(store.resolveVariantSourcePath)),
];

/** For pasting into another application. */
export async function copyFiles(context: CommandContext): Promise<void> {
  const answer = await window.vexaAPI.copyFilesToClipboard(sourcesOf(context));
  if (!answer.ok) console.warn('[copy-clipboard] failed:', answer.error);
}

export function showInFolder({ file }: CommandContext): void {
  if (file) window.vexaAPI.showInFinder(sourcePathOf(file));
}

export function copyMetadata({ store, file }: CommandContext): void {
  const metadata = file && store.fileMetadataMap.get(sourcePathOf(file));
  if (metadata) inBackground(navigator.clipboard.writeText(metadataSummary(metadata, file.mediaType)));
}

/** Makes thumbnails anew, and reads again what the files tell. */
export function rescanFiles(context: CommandContext): void {
  const filePaths = sourcesOf(context);
  invalidateThumbnailCache(filePaths);
  inBackground(
    window.vexaAPI.clearMetadataCache(filePaths).then(() => window.vexaAPI.regenerateThumbnails(filePaths)),
    () => window.vexaAPI.batchLoadMetadata(filePaths),
  );
}

/** Takes positions away that came from GPX tracks. Those that the camera recorded show again. */
export function removeGpx(filePaths: string[]): void {
  const readAgain = async () => {
    await window.vexaAPI.gpxDelete(filePaths);
    for (const filePath of filePaths) useFileStore.getState().removeGpxFilePath(filePath);
    await window.vexaAPI.clearMetadataCache(filePaths);
  };
  inBackground(readAgain(), () => window.vexaAPI.batchLoadMetadata(filePaths));
}
