import type { Stats } from 'node:fs';
import { lstat, rm } from 'node:fs/promises';
import path from 'node:path';
import { sameSourceVersion } from '../scan/index.ts';
import { getDbPath, getSetting, setSetting } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { flush, partialOf } from './duplicate.ts';
import { type Places, recordRestored, recordTrashed, trashEntryAt } from './records.ts';
import { watchFileLuts } from './tellWindows.ts';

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

/** Brings photos to the other place one after the other. Answers those that have arrived. */
export async function carry<Photo extends Places>(
  photos: readonly Photo[],
  to: 'folder' | 'trash',
  bring: (photo: Photo) => Promise<void>,
): Promise<Photo[]> {
  if (photos.length === 0) return [];
  const tellOfFileLuts = watchFileLuts();
  const doubtful = photosUnderWay();
  noteUnderWay([...doubtful, ...photos]);
  // The database leaves it to the system when its changes reach the disk.
  await flush(`${getDbPath()}-wal`);

  const arrived: Photo[] = [];
  for (const photo of photos) {
    try {
      await bring(photo);
      arrived.push(photo);
    } catch (error) {
      console.error(`[trash] Failed to ${to === 'trash' ? 'move' : 'restore'} ${photo.originalPath}:`, error);
      const { place, isSettled } = await settle(photo);
      if (place === to) arrived.push(photo);
      if (!isSettled) doubtful.push(photo);
    }
  }
  noteUnderWay(doubtful);
  tellOfFileLuts();
  return arrived;
}

/** Settles the photos that the last run has left on their way. Answers those that are in their folders. */
export async function settleInterrupted(): Promise<string[]> {
  const photos = photosUnderWay();
  const inFolders: string[] = [];
  const doubtful: Places[] = [];
  for (const photo of photos) {
    const { place, isSettled } = await settle(photo);
    if (place === 'folder') inFolders.push(photo.originalPath);
    if (!isSettled) doubtful.push(photo);
  }
  if (photos.length > 0) noteUnderWay(doubtful);
  return inFolders;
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
  const entry = trashEntryAt(trashPath);
  if (original && (!trashed || sameSourceVersion(original, trashed.size, trashed.mtimeMs))) {
    if (entry) recordRestored(entry, original);
    return { place: 'folder', isSettled: await remove(trashPath) };
  }
  // It was deleted from its folder, but a power cut took that from the library.
  if (trashed && !entry) recordTrashed(photo, trashed, Date.now());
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
