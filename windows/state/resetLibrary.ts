import { createDefaultFilters } from './list/index.ts';
import { PathMap } from './pathMap.ts';
import { startScan } from './scans.ts';
import { useFileStore } from './store/fileStore.ts';
import { filterIndexedFiles } from './store/indexedFiles.ts';
import { NOTHING_SELECTED } from './store/selection.ts';
import { clearAllThumbnailCache } from './thumbnails/thumbnailUrls.ts';

/**
 * Has the library forget what it has read from the files, and scans them anew. Ratings, labels and the edits of
 * originals stay in the library, and so they stay on show. Answers false when the user has the preview window stay, which
 * ends the reset.
 */
export async function resetLibrary(): Promise<boolean> {
  const { vexaAPI } = window;
  const { closeViewer, restoreMediaStacks, restoreEditVariants, refreshEditedFilePaths } =
    useFileStore.getState();
  // Open viewers and editors would go on showing and saving what is about to be deleted.
  closeViewer();
  if (!(await vexaAPI.closePreviewWindow())) return false;

  await vexaAPI.clearCache();
  clearAllThumbnailCache();
  useFileStore.setState((store) => ({
    // No scan would bring back the files of a disk that is away.
    ...filterIndexedFiles(store, ({ isOffline = false }) => isOffline),
    // A new list has the folders' labels loaded again.
    currentFolders: [...store.currentFolders],
    fileMetadataMap: new PathMap(),
    metadataStatusMap: new PathMap(),
    acquisitionStatusMap: new PathMap(),
    fileCustomTags: new PathMap(),
    fileLuts: new PathMap(),
    globalLut: null,
    filters: createDefaultFilters(),
    scanWarnings: [],
    ...NOTHING_SELECTED,
  }));
  restoreMediaStacks([], []);
  restoreEditVariants([]);
  void refreshEditedFilePaths();

  const { currentFolders } = useFileStore.getState();
  if (currentFolders.length > 0) startScan(currentFolders, 'full');
  return true;
}
