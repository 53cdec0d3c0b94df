import { normalizeFujiProfileCarrierForRuntime } from '../../common/fujiProfile.ts';
import type { Directory, ManifestHead, PackedManifest, Traits } from '../../common/packedManifest.ts';
import { isAtOrUnder } from '../../common/paths.ts';
import type { RootState } from '../folders/index.ts';
import { fillFromCache } from './cachedIndex.ts';
import { readLibraryRecords } from './libraryRecords.ts';
import type { Listing } from './listing.ts';

/** The library as a window needs it to start. */
export function packManifest(
  roots: RootState[],
  { files, withStrip, thumbnailFolder }: Listing,
): PackedManifest {
  const records = readLibraryRecords();
  const head: ManifestHead = {
    folders: roots.map(({ folderPath }) => folderPath),
    ...records,
    ...fillFromCache(files.incomplete, records.uiState.activeFolder),
    scrubReadyMap: Object.fromEntries(withStrip.map((filePath) => [filePath, true])),
    directories: files.directories.map((directory) => directoryOf(directory, roots)),
    traits: files.traits.map(withReadableProfile),
    thumbnailFolder,
  };
  return { head: Buffer.from(JSON.stringify(head)), columns: files.columns };
}

function directoryOf(directory: string, roots: RootState[]): Directory {
  const isOffline = roots.some(({ folderPath, isOnline }) => !isOnline && isAtOrUnder(directory, folderPath));
  return { path: directory, isOffline };
}

const withReadableProfile = ({ file, index }: Traits): Traits => ({
  file,
  index: index && normalizeFujiProfileCarrierForRuntime(index),
});
