import { rename, stat } from 'node:fs/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import { isAtOrUnder, lettersOf } from '../../common/base/paths.ts';
import type { FolderMove, ManagedFolder } from '../../common/library/folders.ts';
import {
  editedPreviewCachePath,
  getManagedFolderById,
  getManagedFoldersByPrefix,
  getPersistedFolders,
  type MovedFiles,
  moveFolder,
  moveRoot,
  uniteRoots,
  upsertManagedFolder,
} from '../store/index.ts';
import { getMountPoint, pathExists } from '../volumes/index.ts';
import { bringKeptRecords } from './keptRecords.ts';
import { ensureFolderMarker, readFolderMarker } from './marker.ts';
import { isAside, isReplaced, setReplacedAside } from './replacedFolders.ts';
import { isInPlace } from './rootProof.ts';

/**
 * A scan calls this for each folder in which it finds media, before it lists them. If the folder is known from
 * another place and gone from there, everything stored for its files follows it here, into `rootFolder`. A copy
 * brings its marker along, too: the marks stay with the first folder as long as that exists. Answers whether the listing
 * has changed.
 */
export async function ensureManagedFolderForPath(folderPath: string, rootFolder: string): Promise<boolean> {
  const brought = await readFolderMarker(folderPath);
  const marker = brought ?? (await ensureFolderMarker(folderPath));
  if (!marker) return false;
  let hasChanged = await setReplacedAside(folderPath, brought);
  const known = getManagedFolderById(marker.folderId);
  if (known && known.folderPath !== folderPath) {
    if (!(await hasComeHere(known, folderPath, rootFolder))) return hasChanged;
    // It brings the folders in it along, and theirs can be the names of those that were here before.
    for (const { folderPath: inside } of getManagedFoldersByPrefix(folderPath))
      if (await setReplacedAside(inside, await readFolderMarker(inside))) hasChanged = true;
    if (relinkManagedFolder(known.folderPath, folderPath, rootFolder) > 0) hasChanged = true;
    bringKeptRecords(known.folderPath, folderPath);
    if (folderPath === rootFolder) await followRenamedRoot(known.folderPath, folderPath);
  }
  upsertManagedFolder(marker.folderId, folderPath);
  return hasChanged;
}

async function hasComeHere(known: ManagedFolder, folderPath: string, rootFolder: string): Promise<boolean> {
  if (isAside(known)) return true;
  const hasLeft =
    (await isGoneFrom(known.folderPath, folderPath)) ||
    (await isReplaced(known, await readFolderMarker(known.folderPath)));
  if (!hasLeft) return false;
  // Another card, mounted in the place of the root's own, must not leave its marks there.
  return getMountPoint(known.folderPath) === getMountPoint(folderPath) || isInPlace(rootFolder);
}

/** Moves what is stored for a folder, or a single file, that was moved on disk. Answers the number of files. */
export function relinkManagedFolder(oldPath: string, newPath: string, rootFolder: string): number {
  const moved = oldPath === newPath ? null : moveFolder(oldPath, newPath, rootFolder);
  if (!moved?.count) return 0;
  const rootsStay = getPersistedFolders().some(({ folderPath }) => isAtOrUnder(folderPath, oldPath));
  tellOfMove({ oldPath, newPath, ...(rootsStay && { rootsStay }) }, moved);
  return moved.count;
}

/** Lets what is stored for a file follow it when only the case of letters, or how accents are written, has changed. */
export async function followRespelledFile(oldPath: string, newPath: string, root: string): Promise<boolean> {
  return (await isGoneFrom(oldPath, newPath)) && relinkManagedFolder(oldPath, newPath, root) > 0;
}

/** Moves what is stored for a root whose volume is mounted elsewhere now. False when something is in the way. */
export function followRoot(oldPath: string, newPath: string): boolean {
  const moved = moveRoot(oldPath, newPath);
  if (moved) tellOfMove({ oldPath, newPath }, moved);
  return moved !== null;
}

/**
 * The user has renamed a root and added it again: it is the same one, with its label and place. A card that is ejected
 * stays a root of its own, although a copy of its folder has been added.
 */
async function followRenamedRoot(oldPath: string, newPath: string): Promise<void> {
  const wasRenamed =
    getMountPoint(oldPath) === getMountPoint(newPath) && (await isGoneFrom(oldPath, newPath));
  if (wasRenamed && uniteRoots(oldPath, newPath)) broadcastAll('onFolderPathUpdated', { oldPath, newPath });
}

/** Every window may hold old paths, and would store marks under them. */
function tellOfMove(move: FolderMove, { edited }: MovedFiles): void {
  broadcastAll('onFolderPathUpdated', move);
  void renameEditedPreviews(edited);
}

/** Their names are made from the path. One that can't be renamed is rendered again. */
async function renameEditedPreviews(edited: MovedFiles['edited']): Promise<void> {
  for (const { filePath, newPath, hash } of edited)
    await rename(editedPreviewCachePath(filePath, hash), editedPreviewCachePath(newPath, hash)).catch(
      () => {},
    );
}

async function isGoneFrom(oldPath: string, newPath: string): Promise<boolean> {
  if ((await pathExists(oldPath)) === false) return true;
  // Where the case of letters doesn't count, "photos" still leads to the folder that is now called "Photos".
  return lettersOf(oldPath) === lettersOf(newPath) && (await isSameFile(oldPath, newPath));
}

async function isSameFile(onePath: string, otherPath: string): Promise<boolean> {
  try {
    const [one, other] = await Promise.all([
      stat(onePath, { bigint: true }),
      stat(otherPath, { bigint: true }),
    ]);
    return one.dev === other.dev && one.ino === other.ino;
  } catch {
    return false;
  }
}
