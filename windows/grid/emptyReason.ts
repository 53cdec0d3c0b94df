import { hasPathPrefix } from '../../common/base/paths.ts';
import { type FileStore, getCurrentVisibleFiles, hasActiveFilters } from '../state/index.ts';

export type EmptyReason = 'trash' | 'noFolder' | 'filters' | 'noStills' | 'noClips' | 'noFiles';

/** Why the grid shows no files; null when it shows some, or may soon. */
export function emptyReason(store: FileStore): EmptyReason | null {
  const { trashMode, currentFolders, isScanning, mediaMode } = store;
  const isEmpty = getCurrentVisibleFiles(store).length === 0;
  if (trashMode) return isEmpty ? 'trash' : null;
  if (currentFolders.length === 0) return 'noFolder';
  if (!isEmpty || isScanning) return null;
  if (hasActiveFilters(store.filters) && hasFilesInScope(store)) return 'filters';
  if (mediaMode === 'still') return 'noStills';
  return mediaMode === 'movie' ? 'noClips' : 'noFiles';
}

function hasFilesInScope({ files, mediaMode, activeFolder }: FileStore): boolean {
  return files.some(
    ({ mediaType, filePath }) =>
      (mediaMode === 'all' || mediaMode === mediaType) &&
      (activeFolder === null || hasPathPrefix(filePath, activeFolder)),
  );
}
