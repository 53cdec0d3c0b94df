import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk, difference, filterAsync, Mutex } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { withLock } from '../../common/base/withLock.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import {
  deletePersistedFiles,
  findMissingOriginals,
  forgetMissing,
  getFileIndexEntry,
  getMissingFiles,
  getPathsWithRecords,
  handToCopies,
  inTransaction,
  isMarked,
  moveRecords,
  noteMissingFiles,
  type SeenFile,
  takeLookalikes,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { broadcastHandedOver } from './broadcasts.ts';
import { indexShotTimes, readShotTime } from './readCopies.ts';
import { wasTakenAt } from './samePhotos.ts';

// When a marked photo is gone, its marks are kept under its old path. The photo may come back there, another photo may
// get its name, or it may be found in another folder.

/** How many files are looked at together. */
const together = { concurrency: 8 };
/** How many photos get their marks in one turn of the event loop. */
const BATCH_SIZE = 256;

/**
 * Answers those of some new files for which something is stored already, since they were here before. Call this before
 * the files are listed. A new photo that has the name of a missing one may be the same photo, exported again. So it
 * gets what is stored for the missing one, unless the two were surely taken at different times. Then this parks the
 * records of the missing photo.
 */
export async function findReturned(found: readonly SeenFile[]): Promise<string[]> {
  const known = getPathsWithRecords(found.map(({ filePath }) => filePath));
  const missing = new Map(getMissingFiles(known).map((file) => [file.filePath, file]));
  if (missing.size === 0) return known;
  const others = await filterAsync(
    found,
    async ({ filePath, fileSize, mtime }) => {
      const before = missing.get(filePath);
      if (!before || sameSourceVersion({ size: fileSize, mtimeMs: mtime }, before.fileSize, before.mtime))
        return false;
      const time = getFileIndexEntry(filePath)?.creationTime;
      const isSameSecond = await wasTakenAt(time, filePath).catch(() => null);
      return isSameSecond === false || hasOtherFraction(filePath);
    },
    together,
  );
  const replaced = others.map(({ filePath }) => filePath);
  inTransaction(() => {
    parkRecords(replaced);
    forgetMissing([...missing.keys()]);
  });
  return difference(known, replaced);
}

/**
 * Parks what is stored for photos that were replaced by other photos of the same name. Call this with all files that
 * have changed, before they are listed again. Most of them are the same photo, saved again. Only another fraction of
 * the second in the capture time proves another photo: the rest of the time also changes when people correct the clock
 * of their camera.
 */
export async function parkReplacedPhotos(changed: readonly string[]): Promise<void> {
  const others = await filterAsync(changed.filter(isMarked), hasOtherFraction, together);
  if (others.length === 0) return;
  inTransaction(() => {
    noteMissingFiles(others);
    parkRecords(others);
    deletePersistedFiles(others);
  });
  broadcastAll('onFilesRemovedBatch', others);
}

/** Whether the photo at a path was taken at another fraction of a second than the photo that was read there before. */
async function hasOtherFraction(filePath: string): Promise<boolean> {
  const before = fractionOf(getFileIndexEntry(filePath)?.creationTime);
  const now = before && fractionOf(await readShotTime(filePath).catch(() => null));
  return Boolean(now) && now !== before;
}

const fractionOf = (time: string | null | undefined) => Number(/\.\d+/.exec(time ?? '')?.[0] ?? 0);

/**
 * Moves all that is stored for these photos to paths where no photo can be. So other photos of the same names don't get
 * it, and the photos themselves do when they are found elsewhere.
 */
function parkRecords(filePaths: readonly string[]): void {
  if (filePaths.length === 0) return;
  const parkedPath = (filePath: string) =>
    path.join(userDataFolder(), 'missing', randomUUID(), path.basename(filePath));
  moveRecords(new Map(filePaths.map((filePath) => [filePath, parkedPath(filePath)])));
}

/**
 * Looks whether photos that have gone missing since the last call are listed at other paths, and gives them their marks
 * there. Call this when a scan has listed all new files.
 */
export function seekMissingPhotos(): Promise<void> {
  // Scans of two roots may look for the same photos.
  return withLock(seeking, async () => {
    const lookalikes = takeLookalikes();
    await indexShotTimes(lookalikes.filter(({ isRead }) => !isRead).map(({ filePath }) => filePath));
    await takeUpKeptMarks(lookalikes.map(({ filePath }) => filePath));
  });
}
const seeking = new Mutex();

/**
 * Gives photos the marks that are kept for them at their old paths. Call this when files were listed, and again when
 * their metadata was read, since some photos are recognized only by that. Answers the photos that have got marks.
 */
export async function takeUpKeptMarks(filePaths: readonly string[]): Promise<string[]> {
  if (filePaths.length === 0) return [];
  const copies = findMissingOriginals(filePaths);
  for (const originals of chunk([...copies.keys()], BATCH_SIZE)) {
    handToCopies(originals, copies);
    await nextTurn();
  }
  await broadcastHandedOver([...copies.keys()], copies);
  return [...copies.values()];
}
