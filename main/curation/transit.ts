import { constants, type Stats } from 'node:fs';
import { access, lstat, rm, unlink } from 'node:fs/promises';
import path from 'node:path';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { watchFileLuts } from '../folders/index.ts';
import { getDbPath, getSetting, getTrashEntryAt, setSetting, walCheckpoint } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { duplicate, flush, partialOf } from './duplicate.ts';
import { type Places, recordRestored, recordTrashed, type Version } from './records.ts';

/*
 * On its way to the trash or back, a photo lies in both places for a moment. So the library notes first which photos are
 * on their way. Whatever cuts the work off, a failure, a kill or a power cut, each of them can be settled afterwards:
 * where both places have it, it stays in its folder.
 */
const NOTE = 'trashUnderWay';

interface Standing {
  place: 'folder' | 'trash' | 'neither' | 'unknown';
  /** Otherwise it is to be looked at again. */
  isSettled: boolean;
}

/**
 * Photos that get to the other place within this time are recorded together: thousands on one disk take seconds. One
 * that has to be copied does not wait for others, and so has no time to change before it is deleted from its old place.
 */
const LOT_MS = 50;

type Direction = 'to the trash' | 'to its folder';

/** Brings photos to the other place. `begin` is called for each, and may refuse it. Answers those that have arrived. */
export async function carry<Photo extends Places>(
  photos: readonly Photo[],
  direction: Direction,
  record: (photos: ReadonlyMap<Photo, Version>) => void,
  begin: (photo: Photo) => void = () => {},
): Promise<Photo[]> {
  if (photos.length === 0) return [];
  const tellOfFileLuts = watchFileLuts();
  const doubtful = photosUnderWay();
  noteUnderWay([...doubtful, ...photos]);
  // The database leaves it to the system when its changes reach the disk.
  await flush(`${getDbPath()}-wal`);

  const arrived = new Set<Photo>();
  for await (const lot of inBothPlaces(photos, direction, begin)) {
    if (!(await succeeds('record photos', () => record(lot)))) continue;
    walCheckpoint();
    for (const photo of lot.keys()) {
      const { from } = wayOf(photo, direction);
      if (await succeeds(`delete ${from}`, () => unlink(from))) arrived.add(photo);
    }
  }
  const left = photos.filter((photo) => !arrived.has(photo));
  const settled = await settleAll(left);
  noteUnderWay([...doubtful, ...settled.doubtful]);
  tellOfFileLuts();
  return [...arrived, ...settled[direction === 'to the trash' ? 'trash' : 'folder']];
}

async function* inBothPlaces<Photo extends Places>(
  photos: readonly Photo[],
  direction: Direction,
  begin: (photo: Photo) => void,
): AsyncGenerator<Map<Photo, Version>> {
  let lot = new Map<Photo, Version>();
  let began = performance.now();
  for (const photo of photos) {
    const { from, to } = wayOf(photo, direction);
    await succeeds(`bring ${from} ${direction}`, async () => {
      begin(photo);
      // Found out before a card is copied that can't be written to.
      await access(path.dirname(from), constants.W_OK);
      await duplicate(from, to);
      lot.set(photo, await lstat(to));
    });
    if (performance.now() - began < LOT_MS) continue;
    yield lot;
    lot = new Map();
    began = performance.now();
  }
  yield lot;
}

const wayOf = ({ originalPath, trashPath }: Places, direction: Direction) =>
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
  const photos = photosUnderWay();
  if (photos.length === 0) return [];
  const { folder, doubtful } = await settleAll(photos);
  noteUnderWay(doubtful);
  return folder.map(({ originalPath }) => originalPath);
}

/** Answers which photos are where now, and which are to be looked at again. */
async function settleAll<Photo extends Places>(photos: readonly Photo[]) {
  const found: Record<'folder' | 'trash' | 'doubtful', Photo[]> = { folder: [], trash: [], doubtful: [] };
  for (const photo of photos) {
    const { place, isSettled } = await settle(photo);
    if (place === 'folder' || place === 'trash') found[place].push(photo);
    if (!isSettled) found.doubtful.push(photo);
  }
  return found;
}

async function settle(photo: Places): Promise<Standing> {
  try {
    return await settleReached(photo);
  } catch (error) {
    console.error(`[trash] ${photo.originalPath} could not be settled:`, error);
    return { place: 'unknown', isSettled: false };
  }
}

async function settleReached(photo: Places): Promise<Standing> {
  const { originalPath, trashPath } = photo;
  if (!(await pathExists(path.dirname(originalPath)))) return { place: 'unknown', isSettled: false };
  await remove(partialOf(originalPath));
  await remove(partialOf(trashPath));

  const original = await versionOf(originalPath);
  const trashed = await versionOf(trashPath);
  const entry = getTrashEntryAt(trashPath);
  if (original && (!trashed || sameSourceVersion(original, trashed.size, trashed.mtimeMs))) {
    if (entry) recordRestored(new Map([[entry, original]]));
    return { place: 'folder', isSettled: await remove(trashPath) };
  }
  // It was deleted from its folder, but a power cut took that from the library.
  if (trashed && !entry) recordTrashed(new Map([[photo, trashed]]), Date.now());
  return { place: trashed ? 'trash' : 'neither', isSettled: true };
}

const versionOf = (filePath: string): Promise<Stats | null> => lstat(filePath).catch(() => null);

/** False when something holds the file. */
const remove = (filePath: string): Promise<boolean> =>
  rm(filePath, { force: true }).then(
    () => true,
    () => false,
  );

function photosUnderWay(): Places[] {
  return JSON.parse(getSetting(NOTE) || '[]');
}

function noteUnderWay(photos: readonly Places[]): void {
  const places = photos.map(({ originalPath, trashPath }) => ({ originalPath, trashPath }));
  setSetting(NOTE, JSON.stringify(places));
}
