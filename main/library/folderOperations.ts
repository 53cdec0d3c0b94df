import { handle } from '../../bridge/main/index.ts';
import { addRoot, purgeMissingFiles, removeRoot } from '../folders/index.ts';
import { clearPersistedState, getFolderLabels, saveFolderLabels, saveFolderOrder } from '../store/index.ts';

/** Root folders, and what forgets files. */
export function registerFolderOperations(): void {
  handle('persistFolderAdd', (_sender, folderPath) => addRoot(folderPath));
  handle('persistFolderRemove', (_sender, folderPath) => removeRoot(folderPath));
  handle('getFolderLabels', getFolderLabels);
  handle('saveFolderLabels', (_sender, labels) => saveFolderLabels(labels));
  handle('saveFolderOrder', (_sender, folderPaths) => saveFolderOrder(folderPaths));
  handle('purgeMissingFiles', purgeMissingFiles);
  handle('clearPersistedState', clearPersistedState);
}
