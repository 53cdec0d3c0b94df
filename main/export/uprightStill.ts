import { readFile } from 'node:fs/promises';
import type { UprightStill } from '../../common/export/exportFile.ts';
import { lacksPictureData } from '../containers/index.ts';
import { findPicture, openPicture, type SourcePicture, turnUpright } from '../pictures/index.ts';

/** For the stills that a window can't decode itself, such as TIFF. Null when there is no picture to be had. */
export async function decodeStillImage(filePath: string): Promise<UprightStill | null> {
  try {
    const picture = await findPicture(filePath, Number.POSITIVE_INFINITY);
    if (!picture.ok) throw new Error(picture.error);
    if (picture.hasGaps || (await isDamagedJpeg(picture.image))) throw new Error('The file is damaged');
    return (await asItIs(picture)) ?? (await encodedUpright(picture));
  } catch (error) {
    console.warn(`[export] ${filePath} could not be decoded:`, error);
    return null;
  }
}

async function isDamagedJpeg(image: Buffer | string): Promise<boolean> {
  const { format } = await (await openPicture(image)).metadata();
  return format === 'jpeg' && lacksPictureData(typeof image === 'string' ? await readFile(image) : image);
}

async function asItIs({ image, isUpright }: SourcePicture): Promise<UprightStill | null> {
  if (!isUpright) return null;
  const {
    format,
    space,
    orientation = 1,
    hasAlpha,
    width,
    height,
  } = await (await openPicture(image)).metadata();
  if ((format !== 'jpeg' && format !== 'png') || space === 'cmyk' || orientation !== 1 || hasAlpha)
    return null;
  const data = typeof image === 'string' ? await readFile(image) : new Uint8Array(image);
  return { data, type: `image/${format}`, width, height };
}

/** A JPEG of the highest quality loses nothing that an export would keep, and is made far sooner than a PNG. */
async function encodedUpright({ image, orientation, isUpright }: SourcePicture): Promise<UprightStill> {
  const picture = turnUpright(await openPicture(image), isUpright ? 1 : orientation);
  const { data, info } = await picture
    .flatten({ background: 'white' })
    .jpeg({ quality: 100, chromaSubsampling: '4:4:4', optimiseCoding: false })
    .toBuffer({ resolveWithObject: true });
  return { data, type: 'image/jpeg', width: info.width, height: info.height };
}
