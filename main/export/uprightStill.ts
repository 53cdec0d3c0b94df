import { readFile } from 'node:fs/promises';
import type { Sharp } from 'sharp';
import { messageOf } from '../../common/base/errors.ts';
import type { UprightStill } from '../../common/export/exportFile.ts';
import {
  findPicture,
  isForBrowsers,
  openPicture,
  type SourcePicture,
  turnUpright,
  withContent,
} from '../pictures/index.ts';
import { wholeJpeg } from './damagedJpeg.ts';

/** A TIFF's tags that the decoder does without. */
const IS_ABOUT_TAGS = /^Warning treated as error.*\n.*\b(tag|tags|field|directory)\b/i;

/** A still that needs no developing, or the JPEG in a RAW file. Null when it is damaged, or there is none. */
export async function decodeStillImage(filePath: string): Promise<UprightStill | null> {
  try {
    const picture = await findPicture(filePath, Number.POSITIVE_INFINITY);
    if (!picture.ok) throw new Error(picture.error);
    if (picture.hasGaps) throw new Error('The file is damaged');
    return await withContent(picture.image, (image) => uprightStillOf({ ...picture, image }));
  } catch (error) {
    console.warn(`[export] ${filePath} could not be decoded:`, error);
    return null;
  }
}

async function uprightStillOf({ image, orientation, isUpright }: SourcePicture): Promise<UprightStill> {
  const turn = isUpright ? 1 : orientation;
  const header = await (await openPicture(image)).metadata();
  const { format, width, height } = header;
  const encode = async (content: Buffer | string, failOn: 'warning' | 'error') =>
    encoded(turnUpright(await openPicture(content, { failOn }), turn));
  if (format !== 'jpeg' && format !== 'png')
    // Damaged tiles, too, are no more than a warning.
    return encode(image, 'warning').catch((error) => {
      if (IS_ABOUT_TAGS.test(messageOf(error))) return encode(image, 'error');
      throw error;
    });

  const content = typeof image === 'string' ? await readFile(image) : Buffer.from(image);
  const data = format === 'jpeg' ? await wholeJpeg(content, header) : content;
  if (!data) throw new Error('The file is damaged');
  const isReady =
    isUpright &&
    (header.orientation ?? 1) === 1 &&
    header.space !== 'cmyk' &&
    !header.hasAlpha &&
    isForBrowsers(data);
  if (isReady) return { data, type: `image/${format}`, width, height };
  // All other warnings of the decoder are harmless.
  return encode(data, 'error');
}

/** A JPEG of the highest quality loses nothing that an export would keep, and is made far sooner than a PNG. */
async function encoded(picture: Sharp): Promise<UprightStill> {
  const { data, info } = await picture
    .flatten({ background: 'white' })
    .jpeg({ quality: 100, chromaSubsampling: '4:4:4', optimiseCoding: false })
    .toBuffer({ resolveWithObject: true });
  return { data, type: 'image/jpeg', width: info.width, height: info.height };
}
