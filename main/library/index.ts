/**
 * How windows read and change the library: files, marks, edits, stacks, LUTs and interface state. The database itself
 * is in `main/store`. Two things are easily forgotten in a new operation: the other windows must be told of a change,
 * and a window may name a photo by a path that it has just left, which `pathOfRecords` follows.
 */
import { handle } from '../../bridge/main/index.ts';
import {
  applyRuntimeMemoryBudget,
  clearCachedThumbnailPaths,
  clearRuntimeMediaCaches,
  getAllEditParamPaths,
  resetLibrary,
} from '../store/index.ts';
import { registerFolderOperations } from './folderOperations.ts';
import { type EndOnDamage, registerLoadOperations } from './loadOperations.ts';
import { registerLutOperations } from './lutOperations.ts';
import { registerStackOperations } from './stackOperations.ts';
import { registerUiStateOperations, type ShowAppearance } from './uiStateOperations.ts';

export { registerEditParamsIPC } from './editParameterOperations.ts';
export { readLibraryAhead } from './listing.ts';
export { registerRatingIPC } from './markOperations.ts';

export function registerCacheIPC(): void {
  handle('clearCache', async () => {
    // The edits that these thumbnails show are drawn again once there are new ones.
    clearCachedThumbnailPaths(getAllEditParamPaths());
    const cleared = resetLibrary();
    clearRuntimeMediaCaches();
    await cleared;
  });
}

/** All that windows ask of the library itself. `showAppearance` gives the native parts of windows their theme. */
export function registerPersistenceIPC(showAppearance: ShowAppearance, endOnDamage: EndOnDamage): void {
  applyRuntimeMemoryBudget();
  registerUiStateOperations(showAppearance);
  registerLoadOperations(endOnDamage);
  registerFolderOperations();
  registerLutOperations();
  registerStackOperations();
}
