import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  inBackground,
  isSecondaryWindow,
  useFileStore,
} from '../../state/index.ts';
import { showStill, stepTarget } from '../../still/index.ts';
import { useViewerStore } from '../viewerStore.ts';

/**
 * When the shown still leaves the library, say for the trash, the viewer goes on to the next one. After the last it
 * closes, except in the preview window: that keeps the still until another is selected. Returns its cleanup.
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

/** The still that followed the removed one in the list, else the one before it. A filter may have hidden it before. */
function nearestStill(path: string, before: FileStore, now: FileStore): DisplayFileEntry | undefined {
  const files = getCurrentVisibleFiles(before);
  const next = stepTarget(files, path, 1);
  const place = next ? files.indexOf(next) : files.length;
  const isLeft = ({ filePath, mediaType }: DisplayFileEntry) =>
    mediaType === 'still' && now.filePathIndex.has(now.resolveVariantSourcePath(filePath));
  return files.slice(place).find(isLeft) ?? files.slice(0, place).findLast(isLeft);
}

async function leave(path: string, next: DisplayFileEntry | undefined): Promise<void> {
  // Saves the open edit: a photo that comes back from the trash still has it. Later changes would go to the next photo that
  // gets the name.
  if (useViewerStore.getState().isEditing) await globalThis.__kivomaFlushEditForExport?.();
  const { stillPreviewPath, closeViewer } = useFileStore.getState();
  if (stillPreviewPath !== path) return;
  useViewerStore.setState({ isEditing: false });
  if (next) showStill(next);
  else if (!isSecondaryWindow()) closeViewer();
}
