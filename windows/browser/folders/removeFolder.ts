import { inBackground, invalidateThumbnailCache, isFileInFolder, useFileStore } from '../../state/index.ts';

/** Forgets a root folder with all that was kept of its files. The files themselves stay. */
export function removeFolder(folder: string): void {
  const { files, removeFolder: unlist } = useFileStore.getState();
  invalidateThumbnailCache(
    files.flatMap(({ filePath }) => (isFileInFolder(filePath, folder) ? [filePath] : [])),
  );
  unlist(folder);
  inBackground(window.vexaAPI.persistFolderRemove(folder));
}
