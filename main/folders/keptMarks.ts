import { stat } from 'node:fs/promises';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk, difference, filterAsync, Mutex } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { withLock } from '../../common/base/withLock.ts';
import { isSameVersion } from '../../common/library/sameSourceVersion.ts';
import {
  deletePersistedFiles,
  findMissingOriginals,
  forgetMissing,
  getCachedEntryReadOnly,
  getFileEntries,
  getFileIndexEntry,
  getLastScan,
  getMissingFiles,
  getPathsSeenElsewhere,
  getPathsWithRecords,
  getUnreadLookalikes,
  handToCopies,
  inTransaction,
  isMarked,
  moveRecords,
  noteMissingFiles,
  parseStoredMetadata,
  pathsAside,
  type SeenFile,
  takeLookalikes,
} from '../store/index.ts';
import { askDisk } from '../volumes/index.ts';
import { broadcastHandedOver, broadcastMarks, watchFileLuts } from './broadcasts.ts';
import { readShot } from './captureTime.ts';
import { recognizeFolder } from './follow.ts';
import { indexShotTimes } from './readCopies.ts';
import { reportRootsAgain } from './volumeWatcher.ts';

// When a marked photo is gone, its marks are kept under its old path. The photo may come back there, another photo may
// get its name, or it may be found in another folder.

/** How many files are looked at together. */
const together = { concurrency: 8 };
/** How many photos get their marks in one turn of the event loop. */
const BATCH_SIZE = 256;

/**
 * Answers those of some new files for which something is stored already, since they were here before. Call this before
 * the files are listed. A new photo that has the name of a missing one may be the same photo, exported again. So it
 * gets what is stored for the missing one, unless it is surely another photo. Then the records of the missing one step
 * aside.
 */
export async function findReturned(found: readonly SeenFile[]): Promise<string[]> {
  const known = getPathsWithRecords(found.map(({ filePath }) => filePath));
  const missing = new Map(getMissingFiles(known).map((file) => [file.filePath, file]));
  if (missing.size === 0) return known;
  const isOther = (file: SeenFile) => isAnother(missing.get(file.filePath), file, true);
  const others = (await filterAsync(found, isOther, together)).map(({ filePath }) => filePath);
  inTransaction(() => {
    stepAside(others);
    forgetMissing([...missing.keys()]);
  });
  await showAside(others);
  return difference(known, others);
}

/**
 * Has the marks step aside of photos that were replaced by other photos of the same name. Call this with all files that
 * have changed, before they are listed again, and before anything is stored that was read from them. Most of them are
 * the same photo, saved again.
 */
export async function parkReplacedPhotos(changed: readonly string[]): Promise<void> {
  const listed = getFileEntries(changed.filter(isMarked));
  const isOther = async (before: SeenFile) => isAnother(before, await lookAt(before.filePath), false);
  const replaced = await filterAsync(listed, isOther, together);
  // Meanwhile, a scan may have listed the other photo, which must not step aside too.
  const others = replaced.filter(isStillListed).map(({ filePath }) => filePath);
  if (others.length === 0) return;
  inTransaction(() => {
    noteMissingFiles(others);
    stepAside(others);
    deletePersistedFiles(others);
  });
  broadcastAll('onFilesRemovedBatch', others);
  await showAside(others);
}

/** A window that was opened while a photo was missing knows its marks, and would show them on the next one of the name. */
async function showAside(filePaths: readonly string[]): Promise<void> {
  if (filePaths.length === 0) return;
  broadcastAll('onCustomTagsUpdated', { action: 'clear', filePaths: [...filePaths], tagIds: [] });
  await broadcastMarks(filePaths);
}

const isStillListed = (seen: SeenFile) =>
  getFileEntries([seen.filePath]).some(
    ({ fileSize, mtime }) => fileSize === seen.fileSize && mtime === seen.mtime,
  );

/**
 * Whether the photo at the path of a marked one is that one, saved again. Since the last scan, another may have come there,
 * alone or with its folder. Then nothing that was read from it may be stored: until a scan lists the new one, what is stored
 * for its path goes to the marked one.
 */
export async function recognizePhoto(filePath: string): Promise<boolean> {
  // By what is known of a missing photo, the scan will tell whether it has come back.
  if (getFileEntries([filePath]).length === 0) return false;
  const haveLeft = await recognizeFolder(path.dirname(filePath));
  await parkReplacedPhotos([filePath]);
  const isListed = getFileEntries([filePath]).length > 0;
  if (haveLeft || !isListed) reportRootsAgain();
  return isListed;
}

const stepAside = (filePaths: readonly string[]) => {
  if (filePaths.length === 0) return;
  const broadcastLutChanges = watchFileLuts();
  moveRecords(pathsAside(filePaths), 'another photo has come to the path');
  broadcastLutChanges();
};

const lookAt = (filePath: string): Promise<SeenFile | undefined> =>
  askDisk(filePath, () => stat(filePath)).then(
    ({ size, mtimeMs }) => ({ filePath, fileSize: size, mtime: mtimeMs }),
    () => undefined,
  );

/** A long scan may have passed a photo before it was changed. */
const LONG_SCAN_MS = 3_600_000;

/**
 * Whether the file at a path is surely another photo than the one that was last seen there. Any of these proves it:
 * - Fractions of the capture second differ. Half of all cameras write none; the others are proofs for these.
 * - Exposure times differ.
 * - Capture seconds differ, and nobody has corrected the clock: the photo was away meanwhile, or the file is from before
 *   the last scan, which has seen another one here.
 * - There is no capture time, and that scan has seen this very file under another name, which it has left. Otherwise it
 *   counts as saved again or brought back from a backup, which happens every day.
 */
async function isAnother(
  before: SeenFile | undefined,
  now: SeenFile | undefined,
  wasAway: boolean,
): Promise<boolean> {
  if (!before || !now) return false;
  if (isSameVersion(before, now)) return false;
  const { filePath, mtime } = now;
  const known = getFileIndexEntry(filePath);
  const shot = known?.creationTime ? await readShot(filePath).catch(() => null) : null;
  const [second, fraction] = known?.creationTime?.split('.') ?? [];
  // A photo that was changed while it was only in the cloud is outdated: the last scan may have come after the change.
  const isOutdated = parseStoredMetadata(getCachedEntryReadOnly(filePath)?.metadata)?.sourceMtimeMs === 0;
  const wasBrought =
    !isOutdated && mtime !== before.mtime && mtime < (getLastScan(filePath) ?? 0) - LONG_SCAN_MS;
  if (!second || !shot) return wasBrought && (await hasLeftAnotherPath(now));
  if (Number(fraction) && shot.fraction) return Number(`.${fraction}`) !== Number(`.${shot.fraction}`);
  return (
    haveOtherExposure(known?.exposureTime, shot.exposureTime) ||
    (second !== shot.taken && (wasAway || wasBrought))
  );
}

/** The first is a text such as "1/250" or "0.3s": rounded, by up to a fifth. */
function haveOtherExposure(known: string | null | undefined, seconds: number | null): boolean {
  const [number = 0, divisor = 1] = known?.split('/').map((part) => Number.parseFloat(part)) ?? [];
  return Boolean(number && seconds) && Math.abs(number / divisor / Number(seconds) - 1) > 0.2;
}

/**
 * Looks whether photos that have gone missing since the last call are listed at other paths, and gives them their marks
 * there. Call this when a scan has listed all new files.
 */
export function seekMissingPhotos(): Promise<void> {
  // Scans of two roots may look for the same photos.
  return withLock(seeking, async () => {
    await takeUpKeptMarks(takeLookalikes());
  });
}
const seeking = new Mutex();

/**
 * Gives photos the marks that are kept for them at their old paths. Call this when files were listed, and again when
 * their metadata was read, since some photos are recognized only by that. Answers the photos that have got marks.
 */
export async function takeUpKeptMarks(filePaths: readonly string[]): Promise<string[]> {
  if (filePaths.length === 0) return [];
  await indexShotTimes(getUnreadLookalikes(filePaths));
  const copies = findMissingOriginals(filePaths);
  for (const originals of chunk([...copies.keys()], BATCH_SIZE)) {
    handToCopies(originals, copies);
    await nextTurn();
  }
  await broadcastHandedOver([...copies.keys()], copies, 'the missing photo was found there');
  return [...copies.values()];
}

/** While the other file is still there, this one is a copy of it: a backup that was kept beside the photo, for instance. */
async function hasLeftAnotherPath(now: SeenFile): Promise<boolean> {
  const others = await Promise.all(getPathsSeenElsewhere(now).map(lookAt));
  return others.length > 0 && !others.some((other) => other && isSameVersion(other, now));
}
