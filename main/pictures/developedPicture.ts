import { asUint16View } from '../../common/base/bytes.ts';
import { developForViewing } from '../decoders/index.ts';
import { openPicture } from './openPicture.ts';
import type { PictureLoader } from './sourcePicture.ts';
import { orientationOf } from './uprightness.ts';

/** A picture made from the sensor data, for the RAW files that carry none of their own. */
export const developedPicture: PictureLoader = async (filePath, longEdge) => {
  const developed = await developForViewing(filePath, longEdge);
  if (!developed.ok) return developed;
  const { width, height, pixelData, hasGaps, cameraCrop } = developed;
  const picture = await openPicture(asUint16View(pixelData), { raw: { width, height, channels: 3 } });
  // The camera's own picture would have only what it has kept of the sensor.
  if (cameraCrop) {
    const [kept, rows] = [Math.round(cameraCrop.w * width), Math.round(cameraCrop.h * height)];
    const left = Math.min(Math.round(cameraCrop.x * width), width - kept);
    const top = Math.min(Math.round(cameraCrop.y * height), height - rows);
    picture.extract({ left, top, width: kept, height: rows });
  }
  const image = await picture.toColourspace('srgb').jpeg({ quality: 92 }).toBuffer();
  return { ok: true, image, orientation: await orientationOf(filePath), isUpright: true, hasGaps };
};
