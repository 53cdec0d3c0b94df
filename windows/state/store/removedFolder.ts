import { belongsTo } from '../../../common/base/paths.ts';
import { isFileInFolder } from '../list/index.ts';
import type { PathMap } from '../pathMap.ts';
import { withoutPaths } from '../pathSet.ts';
import { changeFilePaths } from './filePaths.ts';
import type { FileStore } from './fileStore.ts';
import { filterIndexedFiles } from './indexedFiles.ts';

/** What a window shows once a root folder is no longer registered. Files of a root inside it, or around it, stay. */
export function withoutFolder(state: FileStore, folderPath: string): Partial<FileStore> {
  const roots = {
    currentFolders: state.currentFolders.filter((folder) => folder !== folderPath),
    // Repeating a scan from its warning would bring the folder's files back.
    scanWarnings: state.scanWarnings.filter((warning) => warning.folderPath !== folderPath),
    pendingRecoveryFolders: state.pendingRecoveryFolders.filter((folder) => folder !== folderPath),
  };
  if (state.currentFolders.some((root) => isFileInFolder(folderPath, root))) return roots;

  const isRemoved = belongsTo(folderPath, state.currentFolders);
  const cutMap = <Value>(map: PathMap<Value>) =>
    map.without([...map].flatMap(([path]) => (isRemoved(path) ? [path] : [])));
  const cutSet = (paths: ReadonlySet<string>) => withoutPaths(paths, [...paths].filter(isRemoved));
  const kept = (path: string | null) => (path !== null && isRemoved(path) ? null : path);

  const selected = state.selectedFile?.filePath;
  const isShown = [state.stillPreviewPath, selected].some((path) => path && isRemoved(path));
  return {
    ...roots,
    ...filterIndexedFiles(state, (file) => !isRemoved(file.filePath)),
    ...changeFilePaths(state, cutMap, cutSet),
    lastClickedFilePath: kept(state.lastClickedFilePath),
    stillPreviewPath: kept(state.stillPreviewPath),
    pendingSelectedFilePath: kept(state.pendingSelectedFilePath),
    pendingGridScrollAnchorFilePath: kept(state.pendingGridScrollAnchorFilePath),
    gridScrollAnchorFilePath: kept(state.gridScrollAnchorFilePath),
    activeFolder: kept(state.activeFolder),
    expandedFolderPaths: state.expandedFolderPaths.filter((path) => !isRemoved(path)),
    ...(selected && isRemoved(selected) && { selectedFile: null, selectedMetadata: null }),
    ...(isShown && { viewerMode: false, videoPlayerActive: false, videoPlayerClip: null }),
  };
}
