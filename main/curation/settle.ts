import type { Stats } from 'node:fs';
import { lstat } from 'node:fs/promises';
import path from 'node:path';
import { pick, uniqBy } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { defineRecord, listOf, nullable, required, stringField } from '../../common/base/record.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { computeFileSha256, discard, exists, isSameFile, putInPlace } from '../files/index.ts';
import { findFolder, nameOfVolume } from '../folders/index.ts';
import {
  followTrashedFolder,
  getFileEntries,
  getTrashEntryAt,
  isMarked,
  readJsonSetting,
  rootOf,
  setSetting,
} from '../store/index.ts';
import { pathExists, readVolumes } from '../volumes/index.ts';
import { partialPathOf } from './duplicate.ts';
import { filesOnOwnDisks, recognizeFoldersOf } from './reachableFiles.ts';
import { listInTrash, recordRestored, recordTrashed, type TrashPaths } from './records.ts';

/*
 * On its way to the trash or back, a photo exists at both paths for a moment. So the library notes first which
 * photos are on their way. Whatever cuts the work off, a failure, a kill or a power cut, each of them can be
 * settled afterwards: where both paths have it, it stays in its folder.
 */
const JOURNAL_KEY = 'trashUnderWay';
const journal = listOf(
  defineRecord({
    originalPath: required(stringField()),
    trashPath: required(stringField()),
    foreignVolume: nullable(stringField()),
  }),
  { dropsInvalid: true },
);

export type Direction = 'to the trash' | 'to its folder';

/** Settles the photos that the last run has left on their way. Answers those that are in their folders. */
export async function settleInterrupted(): Promise<string[]> {
  const photos = readJournal();
  if (photos.length === 0) return [];
  const { folder, trash, doubtful } = await settleAll(photos.map(whereItsFolderIs));
  // A photo may have returned to its folder before that folder changed places with another one. Such a photo is looked
  // for again where its folder is at present.
  await followFolders(trash.flatMap(({ trashPath }) => getTrashEntryAt(trashPath) ?? []));
  const others = trash.filter((photo) => whereItsFolderIs(photo).originalPath !== photo.originalPath);
  const moved = await settleAll(others.map(whereItsFolderIs));
  writeJournal([...doubtful, ...moved.doubtful]);
  return [...folder, ...moved.folder].map(({ originalPath }) => originalPath);
}

/** The paths of a photo after its folder was renamed: the photo's entry in the trash has the new path. */
const whereItsFolderIs = (photo: TrashPaths): TrashPaths => getTrashEntryAt(photo.trashPath) ?? photo;

/** Has photos in the trash return to where their folders are at present, unless that is outside the library. */
export async function followFolders(entries: readonly TrashEntry[]): Promise<void> {
  for (const { folderId, originalFolderPath } of uniqBy(entries, (entry) => entry.folderId)) {
    const folder = folderId && (await findFolder(folderId, originalFolderPath));
    if (folder && rootOf(folder)) followTrashedFolder(folderId, folder);
  }
}

/** Answers which photos are where now, and which are to be looked at again. */
export async function settleAll<Photo extends TrashPaths>(photos: readonly Photo[], direction?: Direction) {
  const found: Record<Place | 'doubtful', Photo[]> = { folder: [], trash: [], neither: [], doubtful: [] };
  const reached = await photosOnOwnDisks(photos);
  await recognizeFoldersOf(Array.from(reached, ({ originalPath }) => originalPath));
  for (const photo of photos) {
    const place = reached.has(photo) ? await settle(photo, direction).catch(logFailure) : null;
    found[place ?? 'doubtful'].push(photo);
    // Something may hold the other copy open, so that it is still there.
    if (place === 'folder' && !getTrashEntryAt(photo.trashPath) && (await exists(photo.trashPath)))
      found.doubtful.push(photo);
  }
  return found;
}

/** Answers the photos whose own disk or card is there, also if that isn't the one of their root. */
async function photosOnOwnDisks<Photo extends TrashPaths>(photos: readonly Photo[]): Promise<Set<Photo>> {
  const onRootsDisks = await filesOnOwnDisks(photos.map(({ originalPath }) => originalPath));
  const volumes = photos.some(({ foreignVolume }) => foreignVolume) && (await readVolumes());
  const isThere = ({ originalPath, foreignVolume }: Photo) =>
    volumes && foreignVolume
      ? nameOfVolume(path.dirname(originalPath), volumes) === foreignVolume
      : onRootsDisks.has(originalPath);
  return new Set(photos.filter(isThere));
}

type Place = 'folder' | 'trash' | 'neither';

const logFailure = (error: unknown) => {
  console.error('[trash] A photo could not be settled:', error);
  return null;
};

/** Answers null while the photo's folder is out of reach. */
async function settle(photo: TrashPaths, direction?: Direction): Promise<Place | null> {
  const { originalPath, trashPath } = photo;
  if (!(await pathExists(path.dirname(originalPath)))) return null;
  const isSomewhere = (await versionOf(originalPath)) || (await versionOf(trashPath));
  if (!isSomewhere) for (const filePath of [originalPath, trashPath]) await takeUpCopy(photo, filePath);
  for (const filePath of [originalPath, trashPath]) await discard(partialPathOf(filePath));

  const original = await versionOf(originalPath);
  const trashed = await versionOf(trashPath);
  if (original) return settleInFolder(photo, original, trashed, direction);
  // The photo has left its folder, but a power cut took that from the library.
  if (trashed && !getTrashEntryAt(trashPath)) recordTrashed(new Map([[photo, trashed]]), Date.now());
  return trashed ? 'trash' : 'neither';
}

/** Settles a photo whose original path is taken. */
async function settleInFolder(
  photo: TrashPaths,
  original: Stats,
  trashed: Stats | null,
  direction?: Direction,
): Promise<Place> {
  const entry = getTrashEntryAt(photo.trashPath);
  const isSame = trashed !== null && (await areSame(photo, original, trashed));
  // In the folder may be the next photo of the name, or the same one, restored with its marks from a second copy.
  const isOther = trashed && direction !== 'to the trash' && (!isSame || isMarked(photo.originalPath));
  if (entry && isOther) return 'trash';
  if (entry) recordRestored(new Map([[entry, original]]));
  if (isSame) await discard(photo.trashPath);
  // Another program has saved the photo anew while it went to the trash. The new version keeps the marks.
  else if (trashed) listInTrash(photo, trashed, Date.now());
  return 'folder';
}

/**
 * When a disk is pulled, a copy that was just renamed can be back under its temporary name, while the photo is deleted
 * from its other path. This gives the copy its final name again.
 */
async function takeUpCopy(photo: TrashPaths, filePath: string): Promise<void> {
  const partial = partialPathOf(filePath);
  const copy = await versionOf(partial);
  const known = getTrashEntryAt(photo.trashPath) ?? getFileEntries([photo.originalPath])[0];
  if (copy && copy.size === (known?.fileSize ?? copy.size)) await putInPlace(partial, filePath);
}

/** Two photos of one name can have the same size and time, so only their content shows which may be deleted. */
async function areSame({ originalPath, trashPath }: TrashPaths, original: Stats, trashed: Stats) {
  if (!sameSourceVersion(original, trashed.size, trashed.mtimeMs)) return false;
  if (await isSameFile(originalPath, trashPath)) return true;
  return (await computeFileSha256(originalPath)) === (await computeFileSha256(trashPath));
}

/** Null only when there surely is no file, since the library then records the photo at its other path. */
async function versionOf(filePath: string): Promise<Stats | null> {
  try {
    return await lstat(filePath);
  } catch (error) {
    if (hasErrorCode(error, 'ENOENT')) return null;
    throw error;
  }
}

export function readJournal(): readonly TrashPaths[] {
  return journal.parse(readJsonSetting(JOURNAL_KEY)) ?? [];
}

export function writeJournal(photos: readonly TrashPaths[]): void {
  const noted = photos.map((photo) => pick(photo, ['originalPath', 'trashPath', 'foreignVolume']));
  setSetting(JOURNAL_KEY, JSON.stringify(noted));
}
