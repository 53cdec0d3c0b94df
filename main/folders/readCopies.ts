import path from 'node:path';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { exposureTime } from '../../common/metadata/exposureTime.ts';
import { type Copies, findCopies, getUnreadCopies, upsertFileIndexHints } from '../store/index.ts';
import { isContentHere } from '../volumes/index.ts';
import { readShot } from './captureTime.ts';

/** How many files are looked at together. */
const CONCURRENCY = 8;
/** A damaged file may never answer, and others wait for this one. A disk that sleeps answers earlier. */
const FILE_LIMIT_MS = 30_000;

/**
 * Finds copies of missing files elsewhere in the library. Copies that were only just made have not been read yet, so
 * their capture times are read first: these tell them from other photos of the same name and size.
 */
export async function findReadCopies(filePaths: readonly string[]): Promise<Copies> {
  const copies = findCopies(filePaths);
  // A copy of the same name goes before one that was renamed, which may have been read long ago.
  const hasNamesake = (filePath: string) =>
    path.basename(copies.get(filePath) ?? '') === path.basename(filePath);
  const unread = getUnreadCopies(filePaths.filter((filePath) => !hasNamesake(filePath)));
  if (unread.length === 0) return copies;
  await indexShotTimes(unread);
  return findCopies(filePaths);
}

export const indexShotTimes = (filePaths: readonly string[]) =>
  forEachConcurrent(CONCURRENCY, filePaths, async (filePath) => {
    if (!(await isContentHere(filePath))) return;
    const reading = readShot(filePath).catch(() => null);
    const shot = await withTimeLimit(FILE_LIMIT_MS, reading);
    if (!shot) return;
    const creationTime = [shot.taken, shot.fraction].filter(Boolean).join('.');
    upsertFileIndexHints({ filePath, creationTime, exposureTime: exposureTime(shot.exposureTime ?? 0) });
  });
