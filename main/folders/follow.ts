import { readdir, rename } from 'node:fs/promises';
import path from 'node:path';
import { Mutex, memoize } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { foldName, hasPathPrefix } from '../../common/base/paths.ts';
import { withLock } from '../../common/base/withLock.ts';
import type { FolderMove, ManagedFolder } from '../../common/library/folders.ts';
import { isSameFile } from '../files/index.ts';
import {
  editedPreviewCachePath,
  getFilesDirectlyInside,
  getManagedFolderAt,
  getManagedFolderById,
  getManagedFoldersByPrefix,
  getPersistedFolders,
  inTransaction,
  type MovedFiles,
  mergeRoots,
  moveFolder,
  moveKeptRecords,
  moveRecords,
  rootOf,
  updateFolderPath,
  upsertManagedFolder,
} from '../store/index.ts';
import { askDisk, getMountPoint, pathExists } from '../volumes/index.ts';
import { broadcastMarks, watchFileLuts } from './broadcasts.ts';
import {
  ensureFolderMarker,
  type FolderMarker,
  isOwnMarker,
  KIVOMA_MARKER_FILE_NAME,
  readFolderMarker,
  renewCopiedMarker,
} from './marker.ts';
import { isParked, parkFolder, parkReplacedFolder, photosLeftBy } from './replacedFolders.ts';
import { isRootVolumeMounted, nameOnCard } from './rootProof.ts';

/**
 * A scan calls this for each folder in which it finds media, before it lists them. If the folder is known under
 * another path and gone from there, everything stored for its files follows it here, into `rootFolder`. A copy
 * brings its marker along, too: the marks stay with the first folder as long as that exists. Answers whether what
 * is listed here may have changed.
 */
export async function ensureManagedFolderForPath(folderPath: string, rootFolder: string): Promise<boolean> {
  const isNew = !getManagedFolderAt(folderPath) && !(await readFolderMarker(folderPath));
  if (isNew) return followByMarker(folderPath, rootFolder, null);
  // Two folders that change places must not be followed at once.
  return withLock(mutexOfRoot(rootFolder), async () =>
    followByMarker(folderPath, rootFolder, await readFolderMarker(folderPath)),
  );
}

const mutexOfRoot = memoize((_rootFolder: string) => new Mutex());

/**
 * To be called before photos are put into a folder, or taken from it. The one that the library knows at its path may have
 * been renamed since the last scan: then what is stored for its photos is kept for them, and not given to those of this one.
 */
export async function recognizeFolder(folder: string): Promise<void> {
  const root = rootOf(folder)?.folderPath;
  if (root) await ensureManagedFolderForPath(folder, root);
}

async function followByMarker(
  folderPath: string,
  rootFolder: string,
  found: FolderMarker | null,
): Promise<boolean> {
  const marker = found ?? (await ensureFolderMarker(folderPath)) ?? (await markerByCard(folderPath));
  if (!marker) return parkUnlessGone(folderPath);
  // A marker that is known already was not made just now: its folder has come to the path meanwhile.
  const brought = getManagedFolderById(marker.folderId) ? marker : found;
  const hasChanged = await parkReplacedFolder(folderPath, brought);
  // What is stored here is for the folder's own photos, under another marker: unless the folder has just left again.
  const before = getManagedFolderAt(folderPath);
  if (before && before.folderId !== marker.folderId && !(await hasMarker(folderPath, marker)))
    return hasChanged;
  const known = getManagedFolderById(marker.folderId);
  if (known && known.folderPath !== folderPath)
    return (await followUnlessCopied(known, folderPath, rootFolder)) || hasChanged;
  upsertManagedFolder(marker.folderId, folderPath, isOwnMarker(marker));
  return hasChanged;
}

/** Follows a folder that is known at another path, unless it is still there too. Answers whether it has left that. */
async function followUnlessCopied(
  known: ManagedFolder,
  folderPath: string,
  rootFolder: string,
): Promise<boolean> {
  // A share that does not answer now could be waited for endlessly.
  if (!isParked(known) && (await pathExists(known.folderPath)) === undefined) return false;
  if (!(await hasLeft(known, folderPath, rootFolder))) {
    await distinguishCopy(known, folderPath);
    return false;
  }
  await followFolder(known.folderId, folderPath, rootFolder);
  // Whoever looked at the old path in the meantime has made room there for another folder.
  const parked = getManagedFolderById(known.folderId);
  if (parked && isParked(parked)) await followFolder(known.folderId, folderPath, rootFolder);
  return true;
}

const namesIn = (folderPath: string): Promise<string[]> =>
  askDisk(folderPath, () => readdir(folderPath)).catch(() => []);

/** A write-protected card can come to the path of another. A folder that has just gone was not replaced. */
async function parkUnlessGone(folderPath: string): Promise<boolean> {
  const before = getManagedFolderAt(folderPath);
  const staying = before && (await photosLeftBy(before, null));
  if (!staying || (await namesIn(folderPath)).length === 0) return false;
  await parkFolder(before, staying);
  return true;
}

/**
 * False when the folder at a path carries another marker than the one that the library knows there. It may have got that
 * of a folder that was copied into it, and is still in its own place.
 */
export async function isKnownFolder(folderPath: string): Promise<boolean> {
  if (!getManagedFolderAt(folderPath)) return true;
  const marker = await readFolderMarker(folderPath);
  if (!marker || marker.folderId === getManagedFolderAt(folderPath)?.folderId) return true;
  const first = getManagedFolderById(marker.folderId);
  if (!first) return false;
  return (await pathExists(first.folderPath)) === undefined || hasMarker(first.folderPath, marker);
}

const hasMarker = async (folderPath: string, { folderId }: FolderMarker) =>
  ((await readFolderMarker(folderPath)) ?? (await markerByCard(folderPath)))?.folderId === folderId;

/** Stands for the marker of a folder on a write-protected card: not for one that can't be read now, or has just gone. */
async function markerByCard(folderPath: string): Promise<FolderMarker | null> {
  const names = await namesIn(folderPath);
  if (names.length === 0 || names.includes(KIVOMA_MARKER_FILE_NAME)) return null;
  const folderId = await nameOnCard(folderPath);
  return folderId === null ? null : { version: 1, folderId, createdAt: '' };
}

/**
 * Gives a copy a marker of its own. Otherwise it would be taken for the first folder once that is renamed. While the
 * copy lacks files, the folder may be on its way to another disk, and the first be deleted in the end.
 */
async function distinguishCopy({ folderId, folderPath }: ManagedFolder, copyPath: string): Promise<void> {
  const copied = new Set(await namesIn(copyPath));
  if (!getFilesDirectlyInside(folderPath).every(({ filePath }) => copied.has(path.basename(filePath))))
    return;
  const marker = await renewCopiedMarker(folderPath, copyPath);
  if (marker && (await hasMarker(copyPath, marker)))
    upsertManagedFolder(marker.folderId, copyPath, isOwnMarker(marker), folderId);
}

async function followFolder(folderId: string, newPath: string, rootFolder: string): Promise<void> {
  const oldPath = getManagedFolderById(folderId)?.folderPath;
  if (oldPath === undefined || oldPath === newPath) return;
  await makeRoom(oldPath, newPath);
  const isRoot = newPath === rootFolder;
  if (isRoot) await followInnerRoots(oldPath, newPath);
  const wasRenamed = isRoot && (await isRenamedRoot(oldPath, newPath));
  // Cut off in between, nobody would look for the rest: the folder is known at its new path then.
  inTransaction(() => {
    // Roots are scanned at the same time. What is stored at the old path by now can be for another folder.
    if (getManagedFolderById(folderId)?.folderPath !== oldPath) return;
    moveAllRecords(oldPath, newPath, rootFolder);
    upsertManagedFolder(folderId, newPath);
    if (wasRenamed && mergeRoots(oldPath, newPath)) broadcastAll('onFolderPathUpdated', { oldPath, newPath });
  });
}

/** Moves what is stored for the photos of a folder and all below it, also for those that are missing. */
function moveAllRecords(oldPath: string, newPath: string, rootFolder: string): void {
  const moving = getManagedFoldersByPrefix(oldPath);
  const hasMoved = relinkManagedFolder(oldPath, newPath, rootFolder) > 0;
  // One that goes further inside makes room for the one around it.
  for (const folder of hasPathPrefix(newPath, oldPath) ? moving.toReversed() : moving) {
    const moved = getManagedFolderById(folder.folderId);
    // What is listed at the old path after that has just come there: a folder inside, which has taken the place of this one.
    if (folder.folderPath === oldPath) followKeptRecords(oldPath, newPath, !hasMoved);
    else if (moved && !isParked(moved) && moved.folderPath !== folder.folderPath)
      followKeptRecords(folder.folderPath, moved.folderPath, false);
  }
}

/** Subfolders move with their folder, and may have the same names as subfolders that were here before. */
async function makeRoom(oldPath: string, newPath: string): Promise<void> {
  const moving = getManagedFoldersByPrefix(oldPath);
  for (const { folderPath: inside } of getManagedFoldersByPrefix(newPath)) {
    // One that has taken the place of the folder around it was itself inside before.
    if (inside === newPath || hasPathPrefix(inside, oldPath)) continue;
    const marker = await readFolderMarker(inside);
    if (await parkReplacedFolder(inside, marker)) continue;
    // That one is still here, so its namesake has gone elsewhere.
    const namesake = moving.find(({ folderPath }) => newPath + folderPath.slice(oldPath.length) === inside);
    if (namesake && namesake.folderId !== marker?.folderId) await parkFolder(namesake);
  }
}

/** False when a folder whose marker was found here is still in its old place. Photos that stayed there keep their marks. */
async function hasLeft(known: ManagedFolder, folderPath: string, rootFolder: string): Promise<boolean> {
  if (isParked(known)) return true;
  const staying = (await isGoneFrom(known.folderPath, folderPath))
    ? new Set<string>()
    : await photosLeftBy(known, await readFolderMarker(known.folderPath));
  if (!staying) return false;
  // Another card, mounted at the path of the root's own, must not leave its marks there.
  const isOnOneVolume = getMountPoint(known.folderPath) === getMountPoint(folderPath);
  if (!isOnOneVolume && !(await isRootVolumeMounted(rootFolder))) return false;
  if (staying.size > 0) await parkFolder(known, staying);
  return true;
}

/** Moves what is stored for a folder, or a single file, that was moved on disk. Answers the number of files. */
export function relinkManagedFolder(oldPath: string, newPath: string, rootFolder: string): number {
  const moved = oldPath === newPath ? null : moveFolder(oldPath, newPath, rootFolder);
  if (!moved?.count) return 0;
  const rootsStay = getPersistedFolders().some(({ folderPath }) => hasPathPrefix(folderPath, oldPath));
  broadcastMove({ oldPath, newPath, ...(rootsStay && { rootsStay }) }, moved);
  return moved.count;
}

/** The same for a single file whose new path is outside the library, or is listed there already. */
export function handOverRecords(oldPath: string, newPath: string): void {
  const broadcastLutChanges = watchFileLuts();
  moveRecords(new Map([[oldPath, newPath]]));
  broadcastLutChanges();
  broadcastMarks([oldPath, newPath]).catch((error) => console.error('[folders]', error));
}

/** Lets what is stored for a file follow it when only the case of letters, or how accents are written, has changed. */
export async function followRespelledFile(oldPath: string, newPath: string, root: string): Promise<boolean> {
  return (await isGoneFrom(oldPath, newPath)) && relinkManagedFolder(oldPath, newPath, root) > 0;
}

const moves = new Mutex();
/** While a root is moving, there are two of it. */
export const getRootsAtRest = () => withLock(moves, async () => getPersistedFolders());

/** Moves what is stored for a root whose volume is mounted elsewhere now. False when something is in the way. */
export function followRoot(oldPath: string, newPath: string): Promise<boolean> {
  return withLock(moves, async () => {
    const moved = await updateFolderPath(oldPath, newPath, (count, total) => {
      if (count < total) broadcastAll('onRootMoving', { folderPath: newPath, count, total });
    });
    if (moved) broadcastMove({ oldPath, newPath }, moved);
    // Whoever was first may have moved it already.
    return moved !== null || !getPersistedFolders().some(({ folderPath }) => folderPath === oldPath);
  });
}

/** The roots inside a renamed folder go first, with their own files: what is left then belongs to the outer one. */
async function followInnerRoots(oldPath: string, newPath: string): Promise<void> {
  if (getMountPoint(oldPath) !== getMountPoint(newPath)) return;
  for (const { folderPath: inner } of getPersistedFolders()) {
    if (inner === oldPath || !hasPathPrefix(inner, oldPath)) continue;
    const moved = path.join(newPath, path.relative(oldPath, inner));
    if ((await pathExists(moved)) && (await isGoneFrom(inner, moved))) await followRoot(inner, moved);
  }
}

/**
 * Whether the user has renamed a root and added it again: it is the same one, with its label and position. A card that is
 * ejected stays a root of its own, although a copy of its folder has been added.
 */
const isRenamedRoot = async (oldPath: string, newPath: string) =>
  getMountPoint(oldPath) === getMountPoint(newPath) && (await isGoneFrom(oldPath, newPath));

/** Every window may hold old paths, and would store marks under them. */
function broadcastMove(move: FolderMove, { edited }: MovedFiles): void {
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
  return foldName(oldPath) === foldName(newPath) && (await isSameFile(oldPath, newPath));
}

/** The records kept for missing files follow their folder too, in case the files come back. */
function followKeptRecords(oldPath: string, newPath: string, ofListed: boolean): void {
  const broadcastLutChanges = watchFileLuts();
  const returned = moveKeptRecords(oldPath, newPath, ofListed);
  broadcastLutChanges();
  broadcastMarks(returned).catch((error) => console.error('[folders]', error));
}
