import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  inBackground,
  useFileStore,
} from '../../state/index.ts';
import { indexOfPath, showStill } from '../../still/index.ts';
import { useViewerStore } from '../viewerStore.ts';

/**
 * Once the shown still has left the library, say for the trash, nothing done to it could be seen again. The viewer goes on
 * to the next one, and closes after the last. Returns its cleanup.
 */
export function leaveRemovedStill(): () => void {
  return useFileStore.subscribe((now, before) => {
    const path = now.stillPreviewPath;
    if (path === null || now.filePathIndex === before.filePathIndex || isRemoteEditWorkerWindow()) return;
    const sourcePath = now.resolveVariantSourcePath(path);
    if (before.filePathIndex.has(sourcePath) && !now.filePathIndex.has(sourcePath))
      inBackground(leave(path, nearestStill(path, before, now)));
  });
}

/** The still that followed the removed one in the list, else the one before it. */
function nearestStill(path: string, before: FileStore, now: FileStore): DisplayFileEntry | undefined {
  const files = getCurrentVisibleFiles(before);
  const index = indexOfPath(files, path);
  const isLeft = ({ filePath, mediaType }: DisplayFileEntry) =>
    mediaType === 'still' && now.filePathIndex.has(now.resolveVariantSourcePath(filePath));
  return files.slice(index + 1).find(isLeft) ?? files.slice(0, Math.max(0, index)).findLast(isLeft);
}

async function leave(path: string, next: DisplayFileEntry | undefined): Promise<void> {
  // Saves the open edit: a photo that comes back from the trash still has it.
  if (useViewerStore.getState().isEditing) await globalThis.__kivomaFlushEditForExport?.();
  const { stillPreviewPath, closeViewer } = useFileStore.getState();
  if (stillPreviewPath !== path) return;
  useViewerStore.setState({ isEditing: false });
  if (next) showStill(next);
  else closeViewer();
}
