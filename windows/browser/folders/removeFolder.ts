import { without } from 'es-toolkit';
import { nameOf } from '../../../common/base/paths.ts';
import { showConfirm } from '../../dialogs/index.ts';
import {
  findRootFolder,
  flushLibraryEvents,
  invalidateThumbnailCache,
  isFileInFolder,
  useFileStore,
} from '../../state/index.ts';

/**
 * Forgets a root folder with all that was kept of its files, once the user agrees. The files themselves stay. A root inside
 * another only becomes a part of it.
 */
export async function removeFolder(folder: string, fileCount: number): Promise<void> {
  const name = nameOf(folder);
  const outer = findRootFolder(folder, without(useFileStore.getState().currentFolders, folder));
  const isWanted = await showConfirm({
    text: (t) =>
      outer
        ? t('folder.removeInnerConfirm', { name, outer: nameOf(outer) })
        : t('folder.removeConfirm', { name, count: fileCount }),
    action: 'common.delete',
    isIrreversible: !outer,
  });
  // The preview window shows the selected still, and would go on showing and saving it.
  if (!isWanted || (isSelectedIn(folder) && !(await window.vexaAPI.closePreviewWindow()))) return;
  const { files, currentFolders, removeFolder: unlist } = useFileStore.getState();
  // While the user was asked, the folder's disk may have come back under another name.
  if (!currentFolders.includes(folder)) return;

  invalidateThumbnailCache(
    files.flatMap(({ filePath }) => (isFileInFolder(filePath, folder) ? [filePath] : [])),
  );
  unlist(folder);
  await window.vexaAPI.persistFolderRemove(folder);
  // A running scan may have reported more files in the meantime.
  flushLibraryEvents();
  const state = useFileStore.getState();
  if (!state.currentFolders.includes(folder)) return unlist(folder);
  // The user has added it again meanwhile, so the library may have kept what this window has dropped.
  void state.refreshEditedFilePaths();
  state.showStoredRecords();
}

/** Whether the selected file leaves the library with a root folder. */
function isSelectedIn(folder: string): boolean {
  const { selectedFile, currentFolders } = useFileStore.getState();
  return selectedFile !== null && !findRootFolder(selectedFile.filePath, without(currentFolders, folder));
}
