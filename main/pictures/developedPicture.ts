import { asUint16View } from '../../common/base/bytes.ts';
import { developForViewing } from '../decoders/index.ts';
import { openPicture } from './openPicture.ts';
import type { PictureLoader } from './sourcePicture.ts';
import { orientationOf } from './uprightness.ts';

/** A picture made from the sensor data, for the RAW files that carry none of their own. */
export const developedPicture: PictureLoader = async (filePath, longEdge) => {
  const developed = await developForViewing(filePath, longEdge);
  if (!developed.ok) return developed;
  const { width, height, pixelData, hasGaps } = developed;
  const picture = await openPicture(asUint16View(pixelData), { raw: { width, height, channels: 3 } });
  const image = await picture.toColourspace('srgb').jpeg({ quality: 92 }).toBuffer();
  return { ok: true, image, orientation: await orientationOf(filePath), isUpright: true, hasGaps };
};
