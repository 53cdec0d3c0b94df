import path from 'node:path';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { type Copies, findCopies, getUnreadCopies, upsertFileIndexHints } from '../store/index.ts';
import { isContentHere } from '../volumes/index.ts';
import { readShot } from './captureTime.ts';

/** How many files are looked at together. */
const CONCURRENCY = 8;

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
    const shot = (await isContentHere(filePath)) && (await readShot(filePath).catch(() => null));
    const creationTime = shot && [shot.taken, shot.fraction].filter(Boolean).join('.');
    if (creationTime) upsertFileIndexHints({ filePath, creationTime });
  });
