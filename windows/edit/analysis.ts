/** What is measured on a small copy of a picture. */
import type { UprightDetectRequest } from '../../bridge/contract/autoCorrections.ts';
import type { Size } from '../../common/base/size.ts';
import type { RawCameraMatch } from '../../common/edit/cameraMatch.ts';
import {
  CAMERA_MATCH_GRID,
  type DecodedSamples,
  measureCameraMatch,
} from '../../common/edit/measureCameraMatch.ts';
import { readImage, readSmoothCopy } from '../platform/index.ts';

type Picture = HTMLImageElement | HTMLCanvasElement | OffscreenCanvas | ImageBitmap;

/** An image that has not loaded has no size. */
function sizeOf(picture: Picture): Size {
  if (!('naturalWidth' in picture)) return picture;
  return picture.complete
    ? { width: picture.naturalWidth, height: picture.naturalHeight }
    : { width: 0, height: 0 };
}

/** Null when the picture can't be drawn or read. */
function pixelsOrNull(read: () => Uint8Array): Uint8Array | null {
  try {
    return read();
  } catch (error) {
    console.warn('[EditMode] Could not read the pixels of a picture:', error);
    return null;
  }
}

/** A copy in the picture's proportions, never enlarged; null when the picture is empty or can't be read. */
export function imageToRGBA(picture: Picture, longerSide: number): UprightDetectRequest | null {
  const size = sizeOf(picture);
  if (size.width === 0 || size.height === 0) return null;
  const scale = Math.min(1, longerSide / Math.max(size.width, size.height));
  const width = Math.max(1, Math.round(size.width * scale));
  const height = Math.max(1, Math.round(size.height * scale));
  const rgba = pixelsOrNull(() => readSmoothCopy(picture, { width, height }));
  return rgba && { rgba, width, height };
}

/** Both must be the same way up. Null when they can't be compared. */
export function computeRawCameraMatchFromEmbedded(
  embedded: Picture,
  decode: DecodedSamples,
): RawCameraMatch | null {
  if (sizeOf(embedded).width === 0) return null;
  // The decode is sampled pixel by pixel; an averaged JPEG would seem to have less contrast.
  const rgba = pixelsOrNull(() =>
    readImage(embedded, { width: CAMERA_MATCH_GRID, height: CAMERA_MATCH_GRID }),
  );
  return rgba && measureCameraMatch(rgba, decode);
}
