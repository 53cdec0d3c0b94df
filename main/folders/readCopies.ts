import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { type Copies, findCopies, getUnreadNamesakes, upsertFileIndexHints } from '../store/index.ts';
import { readCaptureTime } from './captureTime.ts';

/** How many files are looked at together. */
const CONCURRENCY = 8;

/**
 * Finds copies of missing files elsewhere in the library. Copies that were only just made have not been read yet, so
 * their capture times are read first: these tell them from other photos of the same name and size.
 */
export async function findReadCopies(filePaths: readonly string[]): Promise<Copies> {
  const copies = findCopies(filePaths);
  const unread = getUnreadNamesakes(filePaths.filter((filePath) => !copies.has(filePath)));
  if (unread.length === 0) return copies;
  await indexShotTimes(unread);
  return findCopies(filePaths);
}

export const indexShotTimes = (filePaths: readonly string[]) =>
  forEachConcurrent(CONCURRENCY, filePaths, async (filePath) => {
    const creationTime = await readShotTime(filePath).catch(() => null);
    if (creationTime) upsertFileIndexHints({ filePath, creationTime });
  });

/** Null unless the camera gives fractions of the second: without them, the time alone proves nothing. */
export async function readShotTime(filePath: string): Promise<string | null> {
  const time = await readCaptureTime(filePath);
  const [day, clock] = time?.taken.split(' ') ?? [];
  const fraction = /^\d+/.exec(time?.fraction ?? '')?.[0];
  return day && clock && fraction ? `${day.replaceAll(':', '-')} ${clock}.${fraction}` : null;
}
