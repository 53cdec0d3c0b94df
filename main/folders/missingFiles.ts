import path from 'node:path';
import { chunk, partition } from 'es-toolkit';
import { isPackage } from '../../common/library/packages.ts';
import {
  type Copies,
  deletePersistedFiles,
  getFileFolderPath,
  getPersistedFolders,
  handToCopies,
  inTransaction,
  unlistFiles,
} from '../store/index.ts';
import { pathExists, WAKE_LIMIT_MS } from '../volumes/index.ts';
import { broadcastHandedOver, broadcastRemovedFiles } from './broadcasts.ts';
import { hasHadForeignVolume } from './foreignVolume.ts';
import { followMovedFolders } from './movedFolders.ts';
import { findReadCopies } from './readCopies.ts';
import { holdOnItsVolume, isFileOnRootMount } from './rootProof.ts';

/** So many files are looked for, and forgotten, at a time. */
const BATCH_SIZE = 256;

/**
 * Takes files that a scan did not find out of the listing, and tells the windows. This needs proof that the root's own
 * volume is there and the file is not. Answers the files that stay listed for want of that proof.
 */
export async function forgetMissingFiles(rootFolder: string, missing: readonly string[]): Promise<string[]> {
  const [passedOver, filePaths] = partition(missing, (filePath) => isInPackage(filePath, rootFolder));
  unlistFiles(passedOver);
  broadcastRemovedFiles(passedOver);
  await followMovedFolders(filePaths);
  const returned = await forgetProvenGone(rootFolder, filePaths);
  return filePaths.filter(
    (filePath) => !returned.has(filePath) && getFileFolderPath(filePath) === rootFolder,
  );
}

/**
 * Whether a file lies in a package, such as another program's photo library. An earlier version listed such files, and
 * the user may have marked them.
 */
const isInPackage = (filePath: string, rootFolder: string) =>
  path.relative(rootFolder, path.dirname(filePath)).split(path.sep).some(isPackage);

/** Forgets the files that are provably gone. Answers those that are there after all. */
async function forgetProvenGone(rootFolder: string, filePaths: readonly string[]): Promise<Set<string>> {
  const returned = new Set<string>();
  const folder = getPersistedFolders().find(({ folderPath }) => folderPath === rootFolder);
  const root = folder && !hasHadForeignVolume(folder) ? await holdOnItsVolume(folder) : null;
  if (!root) return returned;
  const forgotten: string[] = [];
  let copies: Copies = new Map();
  try {
    const candidates = filePaths.filter((filePath) => isFileOnRootMount(rootFolder, filePath));
    copies = await findReadCopies(candidates);
    for (const batch of chunk(candidates, BATCH_SIZE)) {
      const found = await Promise.all(batch.map((filePath) => pathExists(filePath, WAKE_LIMIT_MS)));
      if (!root.isThere()) break;
      for (const [index, filePath] of batch.entries()) if (found[index]) returned.add(filePath);
      // Files of a folder that has moved were followed there, and are not listed here any more.
      const gone = batch.filter(
        (filePath, index) => found[index] === false && getFileFolderPath(filePath) === rootFolder,
      );
      inTransaction(() => {
        handToCopies(gone, copies);
        deletePersistedFiles(gone);
      });
      forgotten.push(...gone);
    }
    return returned;
  } finally {
    broadcastRemovedFiles(forgotten);
    await broadcastHandedOver(forgotten, copies);
    await root.release();
  }
}
