import { rename, rm } from 'node:fs/promises';
import path from 'node:path';
import sharp from 'sharp';
import { THUMBNAIL_LONG_EDGE } from './thumbnailFiles.ts';

/** Panoramas have more than are allowed by default. */
export const MOST_PIXELS = 2 ** 30;

// Several pictures at a time, each on one core, are made at twice the rate of one after another on all cores.
sharp.concurrency(1);
// Cameras write new pictures under old names, and Windows deletes no file that is kept open.
sharp.cache(false);

let writes = 0;

/** Writes a picture in the size and the colours of thumbnails. Whoever reads the target finds a whole file. */
export async function writeThumbnail(image: Buffer | string, target: string): Promise<void> {
  const unfinished = path.join(path.dirname(target), `vexa_thumb_${process.pid}_${++writes}.jpg`);
  try {
    // Of a damaged picture, the part that can be read is shown.
    await sharp(image, { failOn: 'none', limitInputPixels: MOST_PIXELS })
      .resize(THUMBNAIL_LONG_EDGE, THUMBNAIL_LONG_EDGE, { fit: 'inside', withoutEnlargement: true })
      .flatten({ background: 'white' })
      .jpeg({ quality: 82 })
      .toFile(unfinished);
    await rename(unfinished, target);
  } catch (error) {
    await rm(unfinished, { force: true });
    throw error;
  }
}
