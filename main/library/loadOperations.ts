import { broadcastExceptSender, handle, type Page } from '../../bridge/main/index.ts';
import type { PackedManifest } from '../../common/library/packedManifest.ts';
import { rootsForLoad } from '../folders/index.ts';
import {
  asLibraryUnavailable,
  clearTimeOverrides,
  getFileIndexBatch,
  getMetadataBatch,
  getTimeOverridesByFilePaths,
  pathOfRecords,
  setTimeOverrides,
} from '../store/index.ts';
import { readLibraryRecords } from './libraryRecords.ts';
import { currentListing, NOTHING_LISTED } from './listing.ts';
import { packManifest } from './manifest.ts';
import { metadataForWindows } from './metadata.ts';
import { readWholeState } from './wholeState.ts';

/** Shows a dialog with what can be done about a damaged library, and ends the application, which holds its file. */
export type EndOnDamage = (error: unknown) => void;

/**
 * The library as windows load it, and what they ask for file by file. A load is read once the roots are settled; what
 * changes from then on reaches the window as events, which it applies after the load.
 */
export function registerLoadOperations(endOnDamage: EndOnDamage): void {
  handle('loadPersistedManifest', async (sender, load) => {
    try {
      return await (load === 0 ? beginLoad(sender) : continueLoad(sender, load));
    } catch (error) {
      if (asLibraryUnavailable(error)?.reason === 'damaged') endOnDamage(error);
      throw error;
    }
  });
  handle('loadPersistedState', async (sender) => readWholeState(await rootsForLoad(sender)));
  handle('getLibraryRecords', readLibraryRecords);
  handle('getMetadataBatch', (_sender, filePaths) => readMetadata(filePaths));
  handle('getFileIndexBatch', (_sender, filePaths) => getFileIndexBatch(filePaths));

  handle('getTimeOverrides', (_sender, filePaths) => getTimeOverridesByFilePaths(filePaths));
  handle('setTimeOverrides', (sender, given) => {
    const entries = given.map((entry) => ({ ...entry, filePath: pathOfRecords(entry.filePath) }));
    setTimeOverrides(entries);
    broadcastMetadata(
      sender,
      entries.map(({ filePath }) => filePath),
    );
  });
  handle('clearTimeOverrides', (sender, given) => {
    const filePaths = given.map(pathOfRecords);
    clearTimeOverrides(filePaths);
    broadcastMetadata(sender, filePaths);
  });
}

/** The parts of each page's load that the page has not asked for yet. A page has one load at most. */
const loads = new WeakMap<Page, { load: number; answers: ReturnType<typeof packManifest> }>();
let lastLoad = 0;

async function beginLoad(page: Page): Promise<PackedManifest> {
  const roots = await rootsForLoad(page);
  const load = ++lastLoad;
  // The hidden editor is told each file that it is to open, and lists none.
  const listing = page.kind === 'remote-edit-worker' ? NOTHING_LISTED : currentListing();
  loads.set(page, { load, answers: packManifest(roots, listing) });
  return continueLoad(page, load);
}

async function continueLoad(page: Page, load: number): Promise<PackedManifest> {
  const current = loads.get(page);
  if (current?.load !== load) throw new Error('The library is being loaded anew');
  const { value, done } = await current.answers.next();
  if (done) loads.delete(page);
  return { load, ...value };
}

const readMetadata = (filePaths: readonly string[]) =>
  metadataForWindows(Object.entries(getMetadataBatch(filePaths)));

function broadcastMetadata(sender: Page, filePaths: readonly string[]): void {
  for (const [filePath, metadata] of Object.entries(readMetadata(filePaths)))
    broadcastExceptSender(sender, 'onMetadataLoaded', { filePath, metadata, progress: 1 });
}
