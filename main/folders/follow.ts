// How records follow a moved folder. Marks, edits and thumbnails are stored by the path of their photo, so they have to
// follow when a photographer renames or moves a folder outside the application.
// 1. Each folder with photos has a marker: a small file with an id. The library remembers the path of each id.
// 2. A scan finds a known id at another path. If the folder is still at its old path too, the new one is a copy, and
//    gets a marker of its own.
// 3. Otherwise the folder has moved. If the library knows another folder at the new path, the records of that one are
//    parked under its id until a scan finds it again (`replacedFolders.ts`).
// 4. Everything stored for the moved folder and its subfolders goes to the new path in one transaction
//    (`main/store/folders/move.ts`).
// A photo must never get the marks of another photo of the same name. A disk that doesn't answer proves nothing: unless
// a folder is surely gone from its old path, its records stay there.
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
  getFileFolderPath,
  getFilesDirectlyInside,
  getManagedFolderAt,
  getManagedFolderById,
  getManagedFoldersByPrefix,
  getPathsWithRecords,
  getPersistedFolders,
  inTransaction,
  type MovedFiles,
  mergeRoots,
  moveFolder,
  moveKeptRecords,
  moveRecords,
  noteMissingFiles,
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
 * Recognizes the folder at this path by its marker. Call this before the folder's files are listed. If the library
 * knows the folder at another path, and it is gone from there, everything stored for its files is moved to this path. A
 * copied folder has the marker of its original: the records stay with the original as long as that exists. `rootFolder`
 * is the root that the folder lies in, and `isMarked` says that the scan has seen a marker in the folder. Answers
 * whether the files listed here may have changed.
 */
export async function ensureManagedFolderForPath(
  folderPath: string,
  rootFolder: string,
  isMarked = false,
): Promise<boolean> {
  const isNew = !isMarked && !getManagedFolderAt(folderPath) && !(await readFolderMarker(folderPath));
  if (isNew) return followByMarker(folderPath, rootFolder, null);
  // Folders that have changed places are followed one after the other.
  return withLock(mutexOfRoot(rootFolder), async () =>
    followByMarker(folderPath, rootFolder, await readFolderMarker(folderPath)),
  );
}

const mutexOfRoot = memoize((_rootFolder: string) => new Mutex());

/**
 * Call this before photos are put into a folder or taken from it. The library may know another folder at this path,
 * which was renamed since the last scan. That folder's records are then kept for its own photos, and not given to those
 * of this one.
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
  // A marker that the library knows was not made just now: the folder has brought it along, even if `found` is null.
  const brought = getManagedFolderById(marker.folderId) ? marker : found;
  const hasChanged = await parkReplacedFolder(folderPath, brought);
  // The library knows this folder by another marker. The new marker replaces that one, unless the folder that carries
  // it has left the path again meanwhile.
  const before = getManagedFolderAt(folderPath);
  if (before && before.folderId !== marker.folderId && !(await hasMarker(folderPath, marker)))
    return hasChanged;
  const known = getManagedFolderById(marker.folderId);
  if (known && known.folderPath !== folderPath)
    return (await followUnlessCopied(known, folderPath, rootFolder)) || hasChanged;
  upsertManagedFolder(marker.folderId, folderPath, isOwnMarker(marker));
  return hasChanged;
}

/**
 * Has the records of a folder that the library knows at another path follow it here, unless the folder is still at that
 * path too: then this one is a copy. Answers whether the records have followed.
 */
async function followUnlessCopied(
  known: ManagedFolder,
  folderPath: string,
  rootFolder: string,
): Promise<boolean> {
  // The disk of the other path doesn't answer, so nothing proves that the folder has left it.
  if (!isParked(known) && (await pathExists(known.folderPath)) === undefined) return false;
  if (!(await hasLeft(known, folderPath, rootFolder))) {
    await distinguishCopy(known, folderPath);
    return false;
  }
  await followFolder(known.folderId, folderPath, rootFolder);
  // The scan of another root may have found another folder at the old path meanwhile, and parked this folder's records.
  const parked = getManagedFolderById(known.folderId);
  if (parked && isParked(parked)) await followFolder(known.folderId, folderPath, rootFolder);
  return true;
}

const namesIn = (folderPath: string): Promise<string[]> =>
  askDisk(folderPath, () => readdir(folderPath)).catch(() => []);

/**
 * Parks the records of the folder that the library knows at this path, when a folder without a readable marker has
 * taken its place, as on a write-protected card. Does nothing when the path is empty or gone: then no other folder is
 * there.
 */
async function parkUnlessGone(folderPath: string): Promise<boolean> {
  const before = getManagedFolderAt(folderPath);
  const staying = before && (await photosLeftBy(before, null));
  if (!staying || (await namesIn(folderPath)).length === 0) return false;
  await parkFolder(before, staying);
  return true;
}

/**
 * Whether the folder at this path is the one that the library knows there. It is not when it carries the marker of
 * another folder, unless that folder is still in its own place: then only its marker was copied into this one.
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

/**
 * Stands for the marker file of a folder on a write-protected card. Null for a folder that is empty or gone, or that
 * has a marker file which can't be read at the moment.
 */
async function markerByCard(folderPath: string): Promise<FolderMarker | null> {
  const names = await namesIn(folderPath);
  if (names.length === 0 || names.includes(KIVOMA_MARKER_FILE_NAME)) return null;
  const folderId = await nameOnCard(folderPath);
  return folderId === null ? null : { version: 1, folderId, createdAt: '' };
}

/**
 * Gives the copy of a folder a marker of its own. Otherwise the copy would be taken for the original once that is
 * renamed. A copy that still lacks files keeps the original's marker: the user may be moving the folder to another
 * disk, and delete the original in the end.
 */
async function distinguishCopy({ folderId, folderPath }: ManagedFolder, copyPath: string): Promise<void> {
  const copied = new Set((await namesIn(copyPath)).map(foldName));
  if (
    !getFilesDirectlyInside(folderPath).every(({ filePath }) => copied.has(foldName(path.basename(filePath))))
  )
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
  // All in one transaction: if the application ended halfway, no scan would look for the other records, since the
  // library would already know the folder at its new path.
  inTransaction(() => {
    // The scan of another root may have moved or parked this folder's records meanwhile. Records at the old path can
    // then be those of another folder.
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
  // When "a" moves to "a/a", the records of its subfolders move first, to make room for its own.
  for (const folder of hasPathPrefix(newPath, oldPath) ? moving.toReversed() : moving) {
    const moved = getManagedFolderById(folder.folderId);
    // When "a/a" has moved to "a", "a/a/a" has come to "a/a". The files listed there keep their records.
    if (folder.folderPath === oldPath) followKeptRecords(oldPath, newPath, !hasMoved);
    else if (moved && !isParked(moved) && moved.folderPath !== folder.folderPath)
      followKeptRecords(folder.folderPath, moved.folderPath, false);
  }
}

/**
 * Makes room at the new path for the subfolders that move with a folder. Parks the records of subfolders that the
 * library knows there, if these are gone or others have taken their places.
 */
async function makeRoom(oldPath: string, newPath: string): Promise<void> {
  const moving = getManagedFoldersByPrefix(oldPath);
  for (const { folderPath: inside } of getManagedFoldersByPrefix(newPath)) {
    // When "a/a" has moved to "a", the library still knows the moving folders in "a/a". They are not in the way.
    if (inside === newPath || hasPathPrefix(inside, oldPath)) continue;
    const marker = await readFolderMarker(inside);
    if (await parkReplacedFolder(inside, marker)) continue;
    // The subfolder that the library knows here is still here. So the moving folder's subfolder of the same name has
    // gone elsewhere, and its records wait until it is found.
    const namesake = moving.find(({ folderPath }) => newPath + folderPath.slice(oldPath.length) === inside);
    if (namesake && namesake.folderId !== marker?.folderId) await parkFolder(namesake);
  }
}

/**
 * Answers whether a known folder, whose marker was found at `folderPath`, has left its old path. If some of its photos
 * were left behind there, this also parks the records of all others, so that those left behind keep their marks.
 */
async function hasLeft(known: ManagedFolder, folderPath: string, rootFolder: string): Promise<boolean> {
  if (isParked(known)) return true;
  const staying = (await isGoneFrom(known.folderPath, folderPath))
    ? new Set<string>()
    : await photosLeftBy(known, await readFolderMarker(known.folderPath));
  if (!staying) return false;
  // When another card is mounted in place of the root's own, marks must not move into the root.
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

/** Moves what is stored for a single file to a path that is outside the library, or is listed already. */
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

/**
 * Gives newly listed files the marks and edits that were kept under another spelling of their names. Photos that come
 * back from a backup may have names in which accents are written differently.
 */
export function followRespelledRecords(filePaths: readonly string[]): void {
  const newPaths = new Map<string, string>();
  for (const filePath of filePaths) {
    const name = path.basename(filePath);
    for (const form of ['NFC', 'NFD']) {
      const spelling = name.normalize(form);
      if (spelling !== name) newPaths.set(filePath.slice(0, -name.length) + spelling, filePath);
    }
  }
  if (newPaths.size === 0) return;
  // Two of these files can have names that differ only in how accents are written. Each then keeps its own records.
  for (const filePath of filePaths) newPaths.delete(filePath);
  const haveOwn = new Set(getPathsWithRecords(filePaths));
  const returning = getPathsWithRecords([...newPaths.keys()])
    .map((before) => [before, newPaths.get(before) ?? before] as const)
    .filter(([before, filePath]) => getFileFolderPath(before) === null && !haveOwn.has(filePath));
  if (returning.length === 0) return;
  const broadcastLutChanges = watchFileLuts();
  moveRecords(new Map(returning));
  broadcastLutChanges();
}

const moves = new Mutex();
/** The roots, once none of them is moving: a moving root is stored twice, at its old and at its new path. */
export const getRootsAtRest = () => withLock(moves, async () => getPersistedFolders());

/** Moves what is stored for a root whose volume is mounted elsewhere now. False when something is in the way. */
export function followRoot(oldPath: string, newPath: string): Promise<boolean> {
  return withLock(moves, async () => {
    const moved = await updateFolderPath(oldPath, newPath, (count, total) => {
      if (count < total) broadcastAll('onRootMoving', { folderPath: newPath, count, total });
    });
    if (moved) broadcastMove({ oldPath, newPath }, moved);
    // An earlier call may have moved the root already.
    return moved !== null || !getPersistedFolders().some(({ folderPath }) => folderPath === oldPath);
  });
}

/**
 * Moves the roots inside a renamed folder first, each with its own files. The files that are left belong to the outer
 * root.
 */
async function followInnerRoots(oldPath: string, newPath: string): Promise<void> {
  if (getMountPoint(oldPath) !== getMountPoint(newPath)) return;
  for (const { folderPath: inner } of getPersistedFolders()) {
    if (inner === oldPath || !hasPathPrefix(inner, oldPath)) continue;
    const moved = path.join(newPath, path.relative(oldPath, inner));
    if ((await pathExists(moved)) && (await isGoneFrom(inner, moved))) await followRoot(inner, moved);
  }
}

/**
 * Whether the user has renamed a root's folder and added it under its new name. The two are one root, with the label
 * and position of the old one. An ejected card stays a root of its own, even when a copy of its folder was added.
 */
const isRenamedRoot = async (oldPath: string, newPath: string) =>
  getMountPoint(oldPath) === getMountPoint(newPath) && (await isGoneFrom(oldPath, newPath));

/** Every window may hold old paths, and would store marks under them. */
function broadcastMove(move: FolderMove, { edited }: MovedFiles): void {
  broadcastAll('onFolderPathUpdated', move);
  void renameEditedPreviews(edited);
}

/** Edited previews are named after the path of their photo. A preview that can't be renamed is rendered again. */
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
  if (ofListed) noteMissingFiles(getFilesDirectlyInside(oldPath).map(({ filePath }) => filePath));
  const returned = moveKeptRecords(oldPath, newPath, ofListed);
  broadcastLutChanges();
  broadcastMarks(returned).catch((error) => console.error('[folders]', error));
}
