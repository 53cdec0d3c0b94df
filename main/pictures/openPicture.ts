import type { Sharp, SharpOptions } from 'sharp';
import { openablePath } from '../programs/index.ts';

/** Panoramas have more than are allowed by default. */
const MAX_PIXELS = 2 ** 30;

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
  const source = typeof image === 'string' ? openablePath(image) : image;
  return sharp(source, { limitInputPixels: MAX_PIXELS, ...options });
}
