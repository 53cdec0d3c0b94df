import { type Bytes, type Exif, findXmp, numberOf } from '../../containers/index.ts';

const RATING = 0x4746;

/** From 1 to 5 stars, 0 for none; null where nothing is said, and for -1, which marks a rejected picture. */
export function readRating(bytes: Bytes, exif: Exif | null): number | null {
  const xmp = findXmp(bytes);
  const text = xmp && bytes.at(xmp.offset, xmp.length)?.toString('latin1');
  // Written as an attribute or as an element.
  const inXmp = /\bxmp:Rating(?:\s*=\s*["']|>)\s*(-?\d)/.exec(text ?? '')?.[1];
  const rating = inXmp === undefined ? exif && numberOf(exif.image, RATING) : Number(inXmp);
  return rating !== null && rating >= 0 && rating <= 5 ? rating : null;
}
