import { stat } from 'node:fs/promises';
import type { Sharp, SharpOptions } from 'sharp';
import { openablePath } from '../programs/index.ts';
import { askDisk, SilentDisk } from '../volumes/index.ts';
import { tiffKindOf, unpackTiff } from './oddTiff.ts';
import { readPicture } from './readPicture.ts';

/** Panoramas have more pixels than sharp allows by default. */
const MAX_PIXELS = 2 ** 30;

/** Larger files are read piece by piece. */
export const MAX_HELD_BYTES = 2 ** 28;

/** Opens a picture to read or convert it. sharp is slow to load, so it comes with the first picture, not at the start. */
export async function openPicture(
  image: Buffer | Uint16Array | string,
  options: Pick<SharpOptions, 'failOn' | 'raw'> = {},
): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  // Several pictures at a time, each on one core, are made at twice the rate of one after another on all cores.
  sharp.concurrency(1);
  // Cameras write new pictures under old names, and Windows deletes no file that is kept open.
  sharp.cache(false);
  const settings = { limitInputPixels: MAX_PIXELS, ...options };
  if (image instanceof Uint16Array) return sharp(image, settings);

  const source = typeof image === 'string' ? openablePath(image) : image;
  // This allows strips of any length, since the limit of pixels is enough.
  const openTiff = () => sharp(source, { ...settings, unlimited: true });
  switch (await tiffKindOf(image)) {
    case null:
      return sharp(source, settings);
    case 'plain':
      return openTiff();
    case 'long integers':
      return openTiff().pipelineColourspace('rgb16');
    case '8-bit Lab': {
      // Until it is converted, sharp takes such a picture for one with four channels.
      const { data, info } = await openTiff().raw().toBuffer({ resolveWithObject: true });
      const { width, height, channels } = info;
      return sharp(data, { raw: { width, height, channels } });
    }
    case 'to unpack': {
      const { samples, ...raw } = await unpackTiff(image);
      return sharp(samples, { raw });
    }
  }
}

/**
 * Uses a picture file. While sharp closes a file on a disk that has stopped answering, it finishes no other picture.
 * So it gets the bytes, and the path only of a file that is too large or can't be read to its end.
 */
export async function withContent<Result>(
  image: Buffer | string,
  use: (content: Buffer | string) => Promise<Result>,
): Promise<Result> {
  const content = typeof image === 'string' ? await contentOf(image) : image;
  return typeof content === 'string' ? askDisk(content, () => use(content), 'content') : use(content);
}

async function contentOf(filePath: string): Promise<Buffer | string> {
  try {
    const { size } = await askDisk(filePath, () => stat(filePath));
    return size > MAX_HELD_BYTES ? filePath : await readPicture(filePath);
  } catch (error) {
    if (error instanceof SilentDisk) throw error;
    return filePath;
  }
}
