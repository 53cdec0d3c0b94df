import { nameOf } from '../../../common/base/paths.ts';
import { showConfirm } from '../../dialogs/index.ts';
import {
  flushLibraryEvents,
  invalidateThumbnailCache,
  isFileInFolder,
  useFileStore,
} from '../../state/index.ts';

/**
 * Forgets a root folder with all that was kept of its files, once the user agrees. The files themselves stay. From a root
 * inside another nothing is lost, so there is nothing to ask.
 */
export async function removeFolder(folder: string, fileCount: number): Promise<void> {
  const isWanted =
    useFileStore.getState().currentFolders.some((root) => isFileInFolder(folder, root)) ||
    (await showConfirm({
      text: (t) => t('folder.removeConfirm', { name: nameOf(folder), count: fileCount }),
      action: 'common.delete',
      isIrreversible: true,
    }));
  const { files, currentFolders, selectedFile, removeFolder: unlist } = useFileStore.getState();
  // While the user was asked, the folder's disk may have come back under another name.
  if (!isWanted || !currentFolders.includes(folder)) return;

  invalidateThumbnailCache(
    files.flatMap(({ filePath }) => (isFileInFolder(filePath, folder) ? [filePath] : [])),
  );
  unlist(folder);
  // The preview window shows the selected still, and would go on showing and saving it.
  if (selectedFile && !useFileStore.getState().selectedFile) await window.vexaAPI.closePreviewWindow();
  await window.vexaAPI.persistFolderRemove(folder);
  // A running scan may have reported more files in the meantime.
  flushLibraryEvents();
  if (!useFileStore.getState().currentFolders.includes(folder)) unlist(folder);
}
