import { rm } from 'node:fs/promises';
import path from 'node:path';
import { replaceFile } from '../files/index.ts';
import { openPicture } from './openPicture.ts';
import { THUMBNAIL_LONG_EDGE } from './thumbnailFiles.ts';
import { unfinishedFolder } from './unfinished.ts';

let writes = 0;

/** Writes a picture in the size and the colours of thumbnails. The target is replaced atomically. */
export async function writeThumbnail(image: Buffer | string, target: string): Promise<void> {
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
