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
/** So many get their marks in one turn of the event loop. */
const BATCH_SIZE = 256;

/**
 * Finds those of some new files for which something is stored already: they were here before. Call it before they are
 * listed. A photo under the name of a missing one gets what is stored for that one, as when it was exported anew. Only
 * when the two were surely taken at different times is it parked.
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
 * Parks what is stored for listed photos that others have replaced. Call it with the files that have changed, before
 * they are listed. Most of them are still the same photo: only another fraction of the second proves that it is not,
 * since people correct the clock of their camera.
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

/** Whether the photo at a path was taken at another fraction of the second than the one that was read there. */
async function hasOtherFraction(filePath: string): Promise<boolean> {
  const before = fractionOf(getFileIndexEntry(filePath)?.creationTime);
  const now = before && fractionOf(await readShotTime(filePath).catch(() => null));
  return Boolean(now) && now !== before;
}

const fractionOf = (time: string | null | undefined) => Number(/\.\d+/.exec(time ?? '')?.[0] ?? 0);

function parkRecords(filePaths: readonly string[]): void {
  if (filePaths.length === 0) return;
  const parkedPath = (filePath: string) =>
    path.join(userDataFolder(), 'missing', randomUUID(), path.basename(filePath));
  moveRecords(new Map(filePaths.map((filePath) => [filePath, parkedPath(filePath)])));
}

/**
 * Looks through the listed photos for those that have gone missing lately, and gives them their marks. Call it when a
 * scan has listed all that is new.
 */
export function seekMissingPhotos(): Promise<void> {
  // The scan of another root may be seeking the photos of this one too.
  return withLock(seeking, async () => {
    const lookalikes = takeLookalikes();
    await indexShotTimes(lookalikes.filter(({ isRead }) => !isRead).map(({ filePath }) => filePath));
    await takeUpKeptMarks(lookalikes.map(({ filePath }) => filePath));
  });
}
const seeking = new Mutex();

/**
 * Gives photos the marks that are kept for them at paths that they have left. Call it when files are new, and when they
 * were read: only then are some of them known again. Answers those that have got some.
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
