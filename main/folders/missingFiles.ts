import { chunk } from 'es-toolkit';
import { deletePersistedFiles, getFileFolderPath, getPersistedFolders } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { broadcastRemovedFiles } from './broadcasts.ts';
import { hasHadForeignVolume } from './foreignVolume.ts';
import { followMovedFolders } from './movedFolders.ts';
import { holdOnItsVolume, isFileOnRootMount } from './rootProof.ts';

/** So many files are looked for, and forgotten, at a time. */
const BATCH_SIZE = 256;
/** A disk that sleeps takes its time to answer. */
const PROBE_LIMIT_MS = 15_000;

/**
 * Takes files that a scan has missed out of the listing, and notifies the windows: those that are provably gone from a
 * root whose own volume is provably there. Answers false when that can't be proven and files are kept.
 */
export async function forgetMissingFiles(rootFolder: string, filePaths: readonly string[]): Promise<boolean> {
  await followMovedFolders(filePaths);
  const folder = getPersistedFolders().find(({ folderPath }) => folderPath === rootFolder);
  const root = folder && !hasHadForeignVolume(folder) ? await holdOnItsVolume(folder) : null;
  if (!root) return false;
  const forgotten: string[] = [];
  try {
    const candidates = filePaths.filter((filePath) => isFileOnRootMount(rootFolder, filePath));
    for (const batch of chunk(candidates, BATCH_SIZE)) {
      const found = await Promise.all(batch.map((filePath) => pathExists(filePath, PROBE_LIMIT_MS)));
      if (!root.isThere()) return false;
      // Those that were followed to another folder are not listed here any more.
      const gone = batch.filter(
        (filePath, index) => found[index] === false && getFileFolderPath(filePath) === rootFolder,
      );
      deletePersistedFiles(gone);
      forgotten.push(...gone);
    }
    return candidates.length === filePaths.length;
  } finally {
    broadcastRemovedFiles(forgotten);
    await root.release();
  }
}
