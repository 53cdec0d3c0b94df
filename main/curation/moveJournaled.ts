import { constants } from 'node:fs';
import { access, lstat } from 'node:fs/promises';
import path from 'node:path';
import { uniqBy } from 'es-toolkit';
import { deleteVersion, flushName } from '../files/index.ts';
import { watchFileLuts } from '../folders/index.ts';
import { beginLeaving, endLeaving, flushLibrary, walCheckpoint } from '../store/index.ts';
import { attempt, type Causes } from './attempt.ts';
import { duplicate } from './duplicate.ts';
import { recognizeFoldersOf } from './reachableFiles.ts';
import type { TrashPaths, Version } from './records.ts';
import { type Direction, readJournal, settleAll, writeJournal } from './settle.ts';
import type { Follower } from './sidecars.ts';

/**
 * Photos that arrive within this time are recorded together, so that thousands on one disk take only seconds. A photo
 * that takes longer, because it is copied, is recorded at once. So it has no time to change before it is deleted from
 * its old path.
 */
const BATCH_MS = 50;

interface Arrival extends Version {
  /** The version that was brought, with the time that it had at its old path. */
  source: Version;
}

/**
 * Moves photos to the trash or back. `begin` is called before each photo is copied, and can refuse the photo by
 * throwing. A follower comes after its RAW file, and stays when that does. Answers the photos that have arrived, and adds
 * to `causes` why others have not.
 */
export async function moveJournaled<Photo extends TrashPaths & Partial<Follower>>(
  photos: readonly Photo[],
  direction: Direction,
  causes: Causes,
  record: (photos: ReadonlyMap<Photo, Version>) => void,
  begin: (photo: Photo) => Promise<void> | void = () => {},
): Promise<Photo[]> {
  if (photos.length === 0) return [];
  const broadcastLutChanges = watchFileLuts();
  const doubtful = readJournal();
  writeJournal([...doubtful, ...photos]);
  await flushLibrary();

  const arrived = new Map<string, Photo>();
  for await (const batch of copyInBatches(photos, direction, causes, begin)) {
    beginLeaving(Array.from(batch.keys(), (photo) => sourceAndTarget(photo, direction).from));
    const isRecorded = await attempt(causes, 'record photos', async () => {
      // Another folder may have been moved to this path just before the photos came back. The photos are then in that
      // folder, and their marks must be stored for it.
      if (direction === 'to its folder')
        await recognizeFoldersOf(Array.from(batch.keys(), ({ originalPath }) => originalPath));
      record(batch);
      // After a power cut, the deletion could else last and the record be lost. The next photo of the name would get
      // the marks.
      await flushLibrary();
    });
    if (isRecorded) walCheckpoint();
    for (const [photo, { source }] of batch) {
      const { from } = sourceAndTarget(photo, direction);
      const mayLeave = isRecorded && (!photo.rawInTrash || arrived.has(photo.rawInTrash));
      if (mayLeave && (await attempt(causes, `delete ${from}`, () => deleteVersion(from, source))))
        arrived.set(photo.trashPath, photo);
      endLeaving(from);
    }
  }
  // When a disk is pulled soon, the photos that were deleted from it can be back. The journal must name them until then.
  const departed = Array.from(arrived.values(), (photo) => sourceAndTarget(photo, direction).from);
  for (const from of uniqBy(departed, path.dirname)) await flushName(from).catch(() => {});
  const left = photos.filter(({ trashPath }) => !arrived.has(trashPath));
  const settled = await settleAll(left, direction);
  // If this fails, as on a full disk, all photos stay in the journal and are settled again later.
  await attempt(causes, 'store what was settled', () => writeJournal([...doubtful, ...settled.doubtful]));
  broadcastLutChanges();
  return [...arrived.values(), ...settled[direction === 'to the trash' ? 'trash' : 'folder']];
}

async function* copyInBatches<Photo extends TrashPaths>(
  photos: readonly Photo[],
  direction: Direction,
  causes: Causes,
  begin: (photo: Photo) => Promise<void> | void,
): AsyncGenerator<Map<Photo, Arrival>> {
  let batch = new Map<Photo, Arrival>();
  let began = performance.now();
  for (const photo of photos) {
    const { from, to } = sourceAndTarget(photo, direction);
    await attempt(causes, `bring ${from} ${direction}`, async () => {
      await begin(photo);
      // A photo on a card that can't be written to could not be deleted there, so it is not copied either.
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
