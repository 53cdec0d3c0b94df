import { memoize, uniq } from 'es-toolkit';
import { belongsTo, nameOf } from '../../../common/base/paths.ts';
import type { FolderMove } from '../../../common/library/folders.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { movedAutoStackKey } from '../../../common/library/mediaStack.ts';
import type { PathMap } from '../pathMap.ts';
import { changeFilePaths } from './filePaths.ts';
import type { FileStore } from './fileStore.ts';
import { indexFiles } from './indexedFiles.ts';
import { normalizeEditVariants } from './normalizeEditVariants.ts';
import { normalizeMediaStacks } from './stackMaps.ts';

/** Answers a window's state after a folder has moved, for example because its drive was mounted elsewhere. */
export function withMovedFolder(
  state: FileStore,
  { oldPath, newPath, rootsStay = false }: FolderMove,
): Partial<FileStore> {
  const isMoved = belongsTo(oldPath, rootsStay ? [] : state.currentFolders);
  const from = withoutLastSeparator(oldPath);
  const to = withoutLastSeparator(newPath);
  // Most paths are in several maps. With one string for all of them, a large library moves in half the time.
  const newPathOf = memoize((path: string) => {
    if (!isMoved(path)) return path;
    return path === oldPath ? newPath : to + path.slice(from.length);
  });
  const moved = <Path extends string | null>(path: Path) => (path === null ? path : newPathOf(path));
  const movedKey = (autoStackKey: string) => movedAutoStackKey(autoStackKey, newPathOf);
  const movedRoot = (root: string) => (rootsStay ? root : moved(root));
  const movedFile = <File extends { filePath?: string | null }>(file: File): File => {
    if (!file.filePath || !isMoved(file.filePath)) return file;
    // A single file can get another name.
    const renamed = file.filePath === oldPath && { fileName: nameOf(newPath) };
    return { ...file, filePath: moved(file.filePath), ...renamed };
  };
  const moveKeys = <Value>(map: PathMap<Value>, move?: (value: Value) => Value) => map.moved(newPathOf, move);
  const foundFile = <File extends FileEntry>(file: File): File =>
    isMoved(file.filePath) ? { ...movedFile(file), isOffline: false } : file;
  const moveSet = (paths: ReadonlySet<string>) => new Set([...paths].map(moved));

  return {
    // A renamed root can have been added under its new name before it was known again.
    currentFolders: uniq(state.currentFolders.map(movedRoot)),
    folderOnlineStatus: rootsStay ? state.folderOnlineStatus : moveKeys(state.folderOnlineStatus, () => true),
    // A scan that is repeated from its warning would list the files of whatever lies at the old path now.
    scanWarnings: state.scanWarnings.map((warning) => ({
      ...warning,
      folderPath: movedRoot(warning.folderPath),
    })),
    pendingRecoveryFolders: state.pendingRecoveryFolders.map(movedRoot),
    ...indexFiles(state.files.map(foundFile)),

    ...changeFilePaths(state, moveKeys, moveSet),
    // The values of these maps name files, too.
    fileMetadataMap: moveKeys(state.fileMetadataMap, movedFile),
    acquisitionStatusMap: moveKeys(state.acquisitionStatusMap, (status) => ({
      ...status,
      scrubSourcePath: moved(status.scrubSourcePath),
    })),

    ...normalizeMediaStacks(
      [...state.mediaStacks.values()].map((stack) => ({
        ...stack,
        topFilePath: moved(stack.topFilePath),
        filePaths: stack.filePaths.map(moved),
      })),
    ),
    mediaAutoStackTopPaths: new Map(
      [...state.mediaAutoStackTopPaths].map(([key, topFilePath]) => [movedKey(key), moved(topFilePath)]),
    ),
    mediaAutoStackIgnoredKeys: new Set([...state.mediaAutoStackIgnoredKeys].map(movedKey)),
    ...normalizeEditVariants(
      [...state.editVariants.values()].map((variant) => ({
        ...variant,
        originalFilePath: moved(variant.originalFilePath),
      })),
    ),

    activeFolder: moved(state.activeFolder),
    expandedFolderPaths: state.expandedFolderPaths.map(moved),
    selectedFile: state.selectedFile && foundFile(state.selectedFile),
    selectedMetadata: state.selectedMetadata && movedFile(state.selectedMetadata),
    lastClickedFilePath: moved(state.lastClickedFilePath),
    stillPreviewPath: moved(state.stillPreviewPath),
    pendingSelectedFilePath: moved(state.pendingSelectedFilePath),
    pendingGridScrollAnchorFilePath: moved(state.pendingGridScrollAnchorFilePath),
    gridScrollAnchorFilePath: moved(state.gridScrollAnchorFilePath),
    exportQueue: state.exportQueue.map(movedFile),
  };
}

const withoutLastSeparator = (path: string) => path.replace(/[/\\]$/, '');
