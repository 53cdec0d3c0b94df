import type { Bytes } from './bytes.ts';
import { containerOf, findExif } from './exif.ts';
import { readHeif } from './heif.ts';
import { readMovie } from './movie.ts';
import { numberOf } from './tiff.ts';

const ORIENTATION = 274;

/** The turn that shows the file's picture upright, as an Exif orientation; 1 when nothing is said. */
export function findOrientation(bytes: Bytes): number {
  // A HEIF picture is turned by a setting of its container, which the Exif orientation repeats at best.
  const heif = containerOf(bytes) === 'boxes' ? readHeif(bytes) : null;
  return heif?.orientation ?? findExifOrientation(bytes) ?? (heif ? 1 : turnOfClip(bytes)) ?? 1;
}

/** The turn of a HEIF picture that some phones write into the Exif data only, where decoders don't heed it. */
export function findUnheededOrientation(bytes: Bytes): number {
  return readHeif(bytes)?.orientation === null ? (findExifOrientation(bytes) ?? 1) : 1;
}

function findExifOrientation(bytes: Bytes): number | null {
  const image = findExif(bytes)?.image;
  const orientation = image ? numberOf(image, ORIENTATION) : null;
  return orientation && orientation >= 1 && orientation <= 8 ? orientation : null;
}

function turnOfClip(bytes: Bytes): number | null {
  if (containerOf(bytes) !== 'boxes') return null;
  return readMovie(bytes)?.tracks.find(({ kind }) => kind === 'vide')?.orientation ?? null;
}
