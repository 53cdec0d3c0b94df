import type { AfPoint, FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Exif, numberOf } from '../../containers/index.ts';

const ORIENTATION = 274;
const IMAGE_WIDTH = 256;
const IMAGE_HEIGHT = 257;
const PHOTO_WIDTH = 0xa002;
const PHOTO_HEIGHT = 0xa003;

/** Part of the image's width, for cameras that record only where they focused. */
const USUAL_SIZE = 0.05;

/** Null when the point isn't in the image: a wrong box is worse than none. */
export function focusPoint(image: number[], centre: number[], box: number[], areaMode = ''): AfPoint | null {
  const [imgW = 0, imgH = 0] = image;
  const [x = 0, y = 0] = centre;
  const usual = Math.round(imgW * USUAL_SIZE);
  const w = box[0] || usual;
  const h = box[1] || usual;
  const isInside = x > 0 && y > 0 && x <= imgW && y <= imgH && w <= imgW && h <= imgH;
  return isInside ? { x, y, w, h, imgW, imgH, areaMode } : null;
}

/**
 * Whether a program has turned the pixels since the camera recorded the point. A quarter turn shows in the proportions.
 * Half a turn shows only in a HEIF picture: converters carry out its turn and remove the camera's orientation.
 */
export function isTurnedSinceFocusing(metadata: FileMetadata, { image }: Exif): boolean {
  const { afPoint, resolution, orientation, hevcProfile } = metadata;
  if (!afPoint) return false;
  const [width = 0, height = 0] = resolution?.split('x').map(Number) ?? [];
  const isAcross = (width - height) * (afPoint.imgW - afPoint.imgH) < 0;
  return isAcross || (Boolean(hevcProfile) && orientation === 1 && numberOf(image, ORIENTATION) === null);
}

/** The size of the developed picture. Focus points count in its pixels when their camera names no other size. */
export function sizeOfPicture({ image, photo }: Exif): [width: number, height: number] {
  const width = photo && numberOf(photo, PHOTO_WIDTH);
  const height = photo && numberOf(photo, PHOTO_HEIGHT);
  if (width && height) return [width, height];
  return [numberOf(image, IMAGE_WIDTH) ?? 0, numberOf(image, IMAGE_HEIGHT) ?? 0];
}
