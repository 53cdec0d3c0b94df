import { rm, stat } from 'node:fs/promises';
import path from 'node:path';
import { MemoryLimit } from '../decoders/index.ts';
import { replaceFile } from '../files/index.ts';
import { askDisk } from '../volumes/index.ts';
import { MAX_HELD_BYTES, openPicture, withContent } from './openPicture.ts';
import { THUMBNAIL_LONG_EDGE } from './thumbnailFiles.ts';
import { unfinishedFolder } from './unfinished.ts';

/** Of smaller pictures, as many fit into the memory as there are cores. */
const LARGE_BYTES = 2 ** 25;
const memoryLimit = new MemoryLimit();

let writes = 0;

/**
 * Writes a picture in the size and the colours of thumbnails. The target is replaced atomically. Calls `onRead` before it
 * decodes the picture, unless it decodes a file that is too large to be read first.
 */
export async function writeThumbnail(
  image: Buffer | string,
  target: string,
  onRead = () => {},
): Promise<void> {
  const writeIt = () =>
    withContent(image, (content) => {
      if (typeof content !== 'string') onRead();
      return write(content, target);
    });
  if (typeof image !== 'string') return writeIt();
  const { size } = await askDisk(image, () => stat(image));
  if (size < LARGE_BYTES || size > MAX_HELD_BYTES) return writeIt();
  // The decoder takes about as much again.
  return memoryLimit.run(2 * size, writeIt);
}

async function write(image: Buffer | string, target: string): Promise<void> {
  const unfinished = path.join(unfinishedFolder(), `${process.pid}_${++writes}.jpg`);
  try {
    // Of a damaged picture, the part that can be read is shown.
    const picture = await openPicture(image, { failOn: 'none' });
    await picture
      .resize(THUMBNAIL_LONG_EDGE, THUMBNAIL_LONG_EDGE, { fit: 'inside', withoutEnlargement: true })
      .flatten({ background: 'white' })
      .jpeg({ quality: 82 })
      .toFile(unfinished);
    await replaceFile(unfinished, target);
  } catch (error) {
    await rm(unfinished, { force: true });
    throw error;
  }
}
