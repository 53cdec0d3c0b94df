import type { Bytes } from './bytes.ts';
import { containerOf, findExif } from './exif.ts';
import { readHeif } from './heif.ts';
import { readMovie } from './movie.ts';
import { numberOf } from './tiff.ts';

const ORIENTATION = 274;

/** The turn that shows the file's picture upright, as an Exif orientation; 1 when nothing is said. */
export function findOrientation(bytes: Bytes): number {
  // What turns a HEIF picture is its own setting; the Exif value only repeats it, if that.
  const heif = containerOf(bytes) === 'boxes' ? readHeif(bytes) : null;
  if (heif) return heif.orientation;

  const image = findExif(bytes)?.image;
  const orientation = image ? numberOf(image, ORIENTATION) : turnOfClip(bytes);
  return orientation && orientation >= 1 && orientation <= 8 ? orientation : 1;
}

function turnOfClip(bytes: Bytes): number | null {
  if (containerOf(bytes) !== 'boxes') return null;
  return readMovie(bytes)?.tracks.find(({ kind }) => kind === 'vide')?.orientation ?? null;
}
