import type { Metadata } from 'sharp';
import { messageOf } from '../../common/base/errors.ts';
import { END_OF_IMAGE, lacksPictureData } from '../containers/index.ts';
import { openPicture } from '../pictures/index.ts';

/**
 * What the decoder says of picture data that are missing or wrong. Its other complaints are about headers that some
 * phones and programs write, and those harm nothing, nor do a few bytes too many.
 */
const DAMAGE = /premature end|bad Huffman code|found marker|\d{3,} extraneous bytes/i;

/**
 * A whole JPEG, which gets its end if it lacks no more than that; null for a damaged one. Where several scans make up the
 * picture, as in a progressive one, whole scans may be missing together with the end, and nothing would tell.
 */
export async function wholeJpeg(
  jpeg: Buffer<ArrayBuffer>,
  { height, isProgressive }: Metadata,
): Promise<Buffer<ArrayBuffer> | null> {
  if (!(await isDamagedJpeg(jpeg, height))) return jpeg;
  // When the data just end, the decoder doesn't report missing rows. It does when anything else follows, such as zeros.
  if (isProgressive || (await isDamagedJpeg(Buffer.concat([jpeg, Buffer.alloc(8)]), height))) return null;
  return Buffer.concat([jpeg, END_OF_IMAGE]);
}

/** Whether picture data are missing or wrong. Pages show such a picture without a word, with grey or shifted parts. */
async function isDamagedJpeg(jpeg: Buffer, height: number): Promise<boolean> {
  if (lacksPictureData(jpeg)) return true;
  const picture = await openPicture(jpeg, { failOn: 'warning' });
  // To reach the last pixel, the decoder goes through all rows, but keeps none of them.
  const lastPixel = picture
    .extract({ left: 0, top: height - 1, width: 1, height: 1 })
    .raw()
    .toBuffer();
  return lastPixel.then(
    () => false,
    (error) => DAMAGE.test(messageOf(error)),
  );
}
