import { nameOf } from '../../../common/base/paths.ts';
import { ask } from '../../messages/index.ts';
import { invalidateThumbnailCache, isFileInFolder, takeCollected, useFileStore } from '../../state/index.ts';

/** Forgets a root folder with all that was kept of its files, once the user agrees. The files themselves stay. */
export async function removeFolder(folder: string, fileCount: number): Promise<void> {
  const isWanted = await ask({
    text: (t) => t('folder.removeConfirm', { name: nameOf(folder), count: fileCount }),
    action: 'common.delete',
    isForGood: true,
  });
  const { files, currentFolders, removeFolder: unlist } = useFileStore.getState();
  // Its disk may have come back under another name meanwhile.
  if (!isWanted || !currentFolders.includes(folder)) return;

  invalidateThumbnailCache(
    files.flatMap(({ filePath }) => (isFileInFolder(filePath, folder) ? [filePath] : [])),
  );
  unlist(folder);
  await window.vexaAPI.persistFolderRemove(folder);
  // A scan that was running has told of further files until then.
  takeCollected();
  if (!useFileStore.getState().currentFolders.includes(folder)) unlist(folder);
}
