import { broadcastExceptSender, handle, type Page } from '../../bridge/main/index.ts';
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
import { currentListing } from './readAhead.ts';
import { readWholeState } from './wholeState.ts';

/**
 * The library as windows load it, and what they ask for file by file. A load is read once the roots are settled; what
 * changes from then on reaches the window as events, which it applies after the load.
 */
export function registerLoadOperations(): void {
  handle('loadPersistedManifest', async (sender) => {
    const roots = await rootsForLoad(sender);
    return packManifest(roots, await currentListing());
  });
  handle('loadPersistedState', async (sender) => readWholeState(await rootsForLoad(sender)));
  handle('getMetadataBatch', (_sender, filePaths) => readMetadata(filePaths));
  handle('getFileIndexBatch', (_sender, filePaths) => getFileIndexBatch(filePaths));

  handle('getTimeOverrides', (_sender, filePaths) => getTimeOverridesByFilePaths(filePaths));
  handle('setTimeOverrides', (sender, entries) => {
    setTimeOverrides(entries);
    tellOthersOfMetadata(
      sender,
      entries.map(({ filePath }) => filePath),
    );
  });
  handle('clearTimeOverrides', (sender, filePaths) => {
    clearTimeOverrides(filePaths);
    tellOthersOfMetadata(sender, filePaths);
  });
}

const readMetadata = (filePaths: readonly string[]) =>
  metadataForWindows(Object.entries(getMetadataBatch(filePaths)));

function tellOthersOfMetadata(sender: Page, filePaths: readonly string[]): void {
  for (const [filePath, metadata] of Object.entries(readMetadata(filePaths)))
    broadcastExceptSender(sender, 'onMetadataLoaded', { filePath, metadata, progress: 1 });
}
