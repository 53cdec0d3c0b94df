import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { findExif, inspectFile, textOf } from '../containers/index.ts';
import { type Copies, findCopies, getUnreadNamesakes, upsertFileIndexHints } from '../store/index.ts';

/** How many files are looked at together. */
const CONCURRENCY = 8;
const TAKEN = 0x9003;
const FRACTION = 0x9291;

/**
 * Finds copies of missing files elsewhere in the library. Copies that were only just made have not been read yet, so
 * their capture times are read first: these tell them from other photos of the same name and size.
 */
export async function findReadCopies(filePaths: readonly string[]): Promise<Copies> {
  const copies = findCopies(filePaths);
  const unread = getUnreadNamesakes(filePaths.filter((filePath) => !copies.has(filePath)));
  if (unread.length === 0) return copies;
  await forEachConcurrent(CONCURRENCY, unread, async (filePath) => {
    const creationTime = await readShotTime(filePath).catch(() => null);
    if (creationTime) upsertFileIndexHints({ filePath, creationTime });
  });
  return findCopies(filePaths);
}

/** Null unless the camera gives fractions of the second: without them, the time alone proves nothing. */
const readShotTime = (filePath: string) =>
  inspectFile(filePath, (bytes) => {
    const photo = findExif(bytes)?.photo;
    const [day, clock] = (photo && textOf(photo, TAKEN)?.split(' ')) || [];
    const fraction = photo && /^\d+/.exec(textOf(photo, FRACTION) ?? '')?.[0];
    return day && clock && fraction ? `${day.replaceAll(':', '-')} ${clock}.${fraction}` : null;
  });
