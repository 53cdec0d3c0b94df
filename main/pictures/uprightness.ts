import type { Sharp } from 'sharp';
import { findOrientation, getJpegDimensions, inspectFile } from '../containers/index.ts';
import { getFileIndexEntry } from '../store/index.ts';

/** From here on, an EXIF orientation stands for a quarter turn. */
export const FIRST_QUARTER_TURN = 5;

/**
 * Whether a picture made from a landscape sensor has been turned already. Only a quarter turn shows in the proportions,
 * so for orientations up to 4 this knows nothing and answers true; there, whoever made the picture must say.
 */
export function verifyOutputUpright(jpeg: Buffer, orientation: number, claimed: boolean): boolean {
  if (orientation < FIRST_QUARTER_TURN) return true;
  const size = getJpegDimensions(jpeg);
  if (!size?.w || !size.h) return claimed;
  const proportion = size.w / size.h;
  if (proportion > 1.05) return false;
  return proportion < 0.95 || claimed;
}

/** EXIF orientation of a media file, read from it only when the library does not know it. */
export async function orientationOf(filePath: string): Promise<number> {
  return getFileIndexEntry(filePath)?.orientation || ((await inspectFile(filePath, findOrientation)) ?? 1);
}

/** By EXIF orientation: degrees to the right, after the picture was mirrored or not. */
const TURNS: Partial<Record<number, { degrees: number; isMirrored: boolean }>> = {
  2: { degrees: 0, isMirrored: true },
  3: { degrees: 180, isMirrored: false },
  4: { degrees: 180, isMirrored: true },
  5: { degrees: 270, isMirrored: true },
  6: { degrees: 90, isMirrored: false },
  7: { degrees: 90, isMirrored: true },
  8: { degrees: 270, isMirrored: false },
};

/** Edits refer to the upright picture, so whatever is edited or exported is turned here first. */
export function turnUpright(picture: Sharp, orientation: number): Sharp {
  const turn = TURNS[orientation];
  return turn ? picture.flop(turn.isMirrored).rotate(turn.degrees) : picture;
}
