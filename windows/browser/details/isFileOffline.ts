import { type DisplayFileEntry, type FileStore, findRootFolder } from '../../state/index.ts';

/** Whether the drive that a file lies on is away. It may have come or gone since the file was selected. */
export function isFileOffline(state: FileStore, file: DisplayFileEntry): boolean {
  const { currentFolders, folderOnlineStatus, resolveVariantSourcePath } = state;
  const root = findRootFolder(resolveVariantSourcePath(file.filePath), currentFolders);
  const isOnline = root === null ? undefined : folderOnlineStatus.get(root);
  return isOnline === undefined ? (file.isOffline ?? false) : !isOnline;
}
