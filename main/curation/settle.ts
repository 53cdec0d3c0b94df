import type { Stats } from 'node:fs';
import { lstat, rm } from 'node:fs/promises';
import path from 'node:path';
import { uniqBy } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { defineRecord, listOf, required, stringField } from '../../common/base/record.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { computeFileSha256, isSameFile, putInPlace } from '../files/index.ts';
import { findFolder } from '../folders/index.ts';
import {
  followTrashedFolder,
  getFileEntries,
  getTrashEntryAt,
  isMarked,
  readJsonSetting,
  rootOf,
  setSetting,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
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
  defineRecord({ originalPath: required(stringField()), trashPath: required(stringField()) }),
  { dropsInvalid: true },
);

interface Settlement {
  location: 'folder' | 'trash' | 'neither' | 'unknown';
  /** False when the photo must be checked again later. */
  isSettled: boolean;
}

const OUT_OF_REACH: Settlement = { location: 'unknown', isSettled: false };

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
  const found: Record<'folder' | 'trash' | 'doubtful', Photo[]> = { folder: [], trash: [], doubtful: [] };
  const reached = await filesOnOwnDisks(photos.map(({ originalPath }) => originalPath));
  await recognizeFoldersOf(reached);
  for (const photo of photos) {
    const { location, isSettled } = reached.has(photo.originalPath)
      ? await settle(photo, direction)
      : OUT_OF_REACH;
    if (location === 'folder' || location === 'trash') found[location].push(photo);
    if (!isSettled) found.doubtful.push(photo);
  }
  return found;
}

async function settle(photo: TrashPaths, direction?: Direction): Promise<Settlement> {
  try {
    return await settleReached(photo, direction);
  } catch (error) {
    console.error(`[trash] ${photo.originalPath} could not be settled:`, error);
    return OUT_OF_REACH;
  }
}

async function settleReached(photo: TrashPaths, direction?: Direction): Promise<Settlement> {
  const { originalPath, trashPath } = photo;
  if (!(await pathExists(path.dirname(originalPath)))) return OUT_OF_REACH;
  const isSomewhere = (await versionOf(originalPath)) || (await versionOf(trashPath));
  if (!isSomewhere) for (const filePath of [originalPath, trashPath]) await takeUpCopy(photo, filePath);
  await remove(partialPathOf(originalPath));
  await remove(partialPathOf(trashPath));

  const original = await versionOf(originalPath);
  const trashed = await versionOf(trashPath);
  if (original && trashed) return settleBoth(photo, original, trashed, direction);
  const entry = getTrashEntryAt(trashPath);
  if (original && entry) recordRestored(new Map([[entry, original]]));
  // The photo has left its folder, but a power cut took that from the library.
  if (trashed && !entry) recordTrashed(new Map([[photo, trashed]]), Date.now());
  return { location: original ? 'folder' : trashed ? 'trash' : 'neither', isSettled: true };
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

async function settleBoth(
  photo: TrashPaths,
  original: Stats,
  trashed: Stats,
  direction?: Direction,
): Promise<Settlement> {
  const entry = getTrashEntryAt(photo.trashPath);
  if (await areSame(photo, original, trashed)) {
    // The photo went to the trash twice, and has been restored from its other copy, with its marks. This copy stays in
    // the trash.
    if (entry && isMarked(photo.originalPath)) return { location: 'trash', isSettled: true };
    if (entry) recordRestored(new Map([[entry, original]]));
    return { location: 'folder', isSettled: await remove(photo.trashPath) };
  }
  // The photo in the folder may be the next one of that name, so this one stays in the trash.
  if (entry && direction !== 'to the trash') return { location: 'trash', isSettled: true };
  // Another program has saved the photo anew while it went to the trash. The new version keeps the marks.
  if (entry) recordRestored(new Map([[entry, original]]));
  listInTrash(photo, trashed, Date.now());
  return { location: 'folder', isSettled: true };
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

/** False when something holds the file. */
const remove = (filePath: string): Promise<boolean> =>
  rm(filePath, { force: true }).then(
    () => true,
    () => false,
  );

export function readJournal(): readonly TrashPaths[] {
  return journal.parse(readJsonSetting(JOURNAL_KEY)) ?? [];
}

export function writeJournal(photos: readonly TrashPaths[]): void {
  const paths = photos.map(({ originalPath, trashPath }) => ({ originalPath, trashPath }));
  setSetting(JOURNAL_KEY, JSON.stringify(paths));
}
