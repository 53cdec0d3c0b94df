import { constants, type Stats } from 'node:fs';
import { access, lstat, rm } from 'node:fs/promises';
import path from 'node:path';
import { hasErrorCode } from '../../common/base/errors.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { deleteVersion, flush, isSameFile } from '../files/index.ts';
import { watchFileLuts } from '../folders/index.ts';
import { computeFileSha256 } from '../organize/index.ts';
import {
  getDbPath,
  getSetting,
  getTrashEntryAt,
  isMarked,
  setSetting,
  walCheckpoint,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { duplicate, partialPathOf } from './duplicate.ts';
import { listInTrash, recordRestored, recordTrashed, type TrashPaths, type Version } from './records.ts';
import { filesOnOwnDisks } from './restoreTargets.ts';

/*
 * On its way to the trash or back, a photo exists at both paths for a moment. So the library notes first which
 * photos are on their way. Whatever cuts the work off, a failure, a kill or a power cut, each of them can be
 * settled afterwards: where both paths have it, it stays in its folder.
 */
const JOURNAL_KEY = 'trashUnderWay';

interface Settlement {
  location: 'folder' | 'trash' | 'neither' | 'unknown';
  /** False when the photo must be checked again later. */
  isSettled: boolean;
}

const OUT_OF_REACH: Settlement = { location: 'unknown', isSettled: false };

/**
 * Photos that arrive within this time are recorded together: thousands on one disk take seconds. One
 * that has to be copied does not wait for others, and so has no time to change before it is deleted from its old path.
 */
const BATCH_MS = 50;

type Direction = 'to the trash' | 'to its folder';

interface Arrival extends Version {
  /** The version that was brought, with the time that it had at its old path. */
  source: Version;
}

/** Brings photos to the trash or back. `begin` is called for each, and may refuse it. Answers those that have arrived. */
export async function moveJournaled<Photo extends TrashPaths>(
  photos: readonly Photo[],
  direction: Direction,
  record: (photos: ReadonlyMap<Photo, Version>) => void,
  begin: (photo: Photo) => void = () => {},
): Promise<Photo[]> {
  if (photos.length === 0) return [];
  const broadcastLutChanges = watchFileLuts();
  const doubtful = readJournal();
  writeJournal([...doubtful, ...photos]);
  // The database leaves it to the system when its changes reach the disk.
  await flush(`${getDbPath()}-wal`);

  const arrived = new Set<Photo>();
  for await (const batch of copyInBatches(photos, direction, begin)) {
    if (!(await succeeds('record photos', () => record(batch)))) continue;
    walCheckpoint();
    for (const [photo, { source }] of batch) {
      const { from } = sourceAndTarget(photo, direction);
      if (await succeeds(`delete ${from}`, () => deleteVersion(from, source))) arrived.add(photo);
    }
  }
  const left = photos.filter((photo) => !arrived.has(photo));
  const settled = await settleAll(left, direction);
  writeJournal([...doubtful, ...settled.doubtful]);
  broadcastLutChanges();
  return [...arrived, ...settled[direction === 'to the trash' ? 'trash' : 'folder']];
}

async function* copyInBatches<Photo extends TrashPaths>(
  photos: readonly Photo[],
  direction: Direction,
  begin: (photo: Photo) => void,
): AsyncGenerator<Map<Photo, Arrival>> {
  let batch = new Map<Photo, Arrival>();
  let began = performance.now();
  for (const photo of photos) {
    const { from, to } = sourceAndTarget(photo, direction);
    await succeeds(`bring ${from} ${direction}`, async () => {
      begin(photo);
      // Found out before a card is copied that can't be written to.
      await access(path.dirname(from), constants.W_OK);
      const source = await duplicate(from, to);
      const { size, mtimeMs } = await lstat(to);
      batch.set(photo, { size, mtimeMs, source });
    });
    if (performance.now() - began < BATCH_MS) continue;
    yield batch;
    batch = new Map();
    began = performance.now();
  }
  yield batch;
}

const sourceAndTarget = ({ originalPath, trashPath }: TrashPaths, direction: Direction) =>
  direction === 'to the trash'
    ? { from: originalPath, to: trashPath }
    : { from: trashPath, to: originalPath };

async function succeeds(what: string, step: () => unknown): Promise<boolean> {
  try {
    await step();
    return true;
  } catch (error) {
    console.error(`[trash] Failed to ${what}:`, error);
    return false;
  }
}

/** Settles the photos that the last run has left on their way. Answers those that are in their folders. */
export async function settleInterrupted(): Promise<string[]> {
  // Entries in the trash follow a folder that was renamed.
  const photos = readJournal().map((photo) => getTrashEntryAt(photo.trashPath) ?? photo);
  if (photos.length === 0) return [];
  const { folder, doubtful } = await settleAll(photos);
  writeJournal(doubtful);
  return folder.map(({ originalPath }) => originalPath);
}

/** Answers which photos are where now, and which are to be looked at again. */
async function settleAll<Photo extends TrashPaths>(photos: readonly Photo[], direction?: Direction) {
  const found: Record<'folder' | 'trash' | 'doubtful', Photo[]> = { folder: [], trash: [], doubtful: [] };
  const reached = await filesOnOwnDisks(photos.map(({ originalPath }) => originalPath));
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
  await remove(partialPathOf(originalPath));
  await remove(partialPathOf(trashPath));

  const original = await versionOf(originalPath);
  const trashed = await versionOf(trashPath);
  if (original && trashed) return settleBoth(photo, original, trashed, direction);
  const entry = getTrashEntryAt(trashPath);
  if (original && entry) recordRestored(new Map([[entry, original]]));
  // It was deleted from its folder, but a power cut took that from the library.
  if (trashed && !entry) recordTrashed(new Map([[photo, trashed]]), Date.now());
  return { location: original ? 'folder' : trashed ? 'trash' : 'neither', isSettled: true };
}

async function settleBoth(
  photo: TrashPaths,
  original: Stats,
  trashed: Stats,
  direction?: Direction,
): Promise<Settlement> {
  const entry = getTrashEntryAt(photo.trashPath);
  if (await areSame(photo, original, trashed)) {
    // A photo that went to the trash twice is back already, with the marks that its other copy has brought.
    if (entry && isMarked(photo.originalPath)) return { location: 'trash', isSettled: true };
    if (entry) recordRestored(new Map([[entry, original]]));
    return { location: 'folder', isSettled: await remove(photo.trashPath) };
  }
  // What is in the folder after a restore or a kill may be the next photo of that name.
  if (entry && direction !== 'to the trash') return { location: 'trash', isSettled: true };
  // It was saved anew by another program meanwhile, and keeps its marks.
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

/** Null only when there surely is no file: the other of the two paths would lose its own. */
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

function readJournal(): TrashPaths[] {
  return JSON.parse(getSetting(JOURNAL_KEY) || '[]');
}

function writeJournal(photos: readonly TrashPaths[]): void {
  const paths = photos.map(({ originalPath, trashPath }) => ({ originalPath, trashPath }));
  setSetting(JOURNAL_KEY, JSON.stringify(paths));
}
