import { handle } from '../../bridge/main/index.ts';
import { rootsForLoad } from '../folders/index.ts';
import {
  clearTimeOverrides,
  getFileIndexBatch,
  getMetadataBatch,
  getTimeOverridesByFilePaths,
  setTimeOverrides,
} from '../store/index.ts';
import { packManifest } from './manifest.ts';
import { metadataForWindows } from './metadata.ts';
import { readWholeState } from './wholeState.ts';

/**
 * The library as windows load it, and what they ask for file by file. Once the roots are settled, a load is read in one
 * go: changes that follow reach the window as events after it.
 */
export function registerLoadOperations(): void {
  handle('loadPersistedManifest', async (sender) => packManifest(await rootsForLoad(sender)));
  handle('loadPersistedState', async (sender) => readWholeState(await rootsForLoad(sender)));
  handle('getMetadataBatch', (_sender, filePaths) =>
    metadataForWindows(Object.entries(getMetadataBatch(filePaths))),
  );
  handle('getFileIndexBatch', (_sender, filePaths) => getFileIndexBatch(filePaths));

  handle('getTimeOverrides', (_sender, filePaths) => getTimeOverridesByFilePaths(filePaths));
  handle('setTimeOverrides', (_sender, entries) => setTimeOverrides(entries));
  handle('clearTimeOverrides', (_sender, filePaths) => clearTimeOverrides(filePaths));
}
