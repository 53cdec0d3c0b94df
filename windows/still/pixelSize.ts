import type { PixelSize } from '../../common/metadata/pixelSize.ts';

export const formatPixelSize = (size: PixelSize | undefined) =>
  size ? `${Math.round(size.w)} × ${Math.round(size.h)}` : 'Unknown';

/** A RAW file's full-size preview lacks the sensor's border, and still counts as a match. So does an unknown size. */
export function sizesApproximatelyMatch(size: PixelSize | undefined, other: PixelSize | undefined): boolean {
  const isNear = (length: number, otherLength: number) =>
    Math.abs(length - otherLength) <= Math.max(32, length * 0.02);
  return !size || !other || (isNear(size.w, other.w) && isNear(size.h, other.h));
}
