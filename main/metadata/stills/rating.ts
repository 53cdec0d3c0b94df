import { type Exif, type Maker, numberOf } from '../../containers/index.ts';
import { xmpText } from './xmp.ts';

const RATING = 0x4746;
/** Where cameras keep the stars that were given on their own screen. */
const MAKERS_RATING: { [Name in Maker]?: number } = { fujifilm: 0x1431, sony: 0x2002 };

/** From 1 to 5 stars, 0 for none; null where nothing is said, and for -1, which marks a rejected picture. */
export function readRating(exif: Exif | null, xmp: string): number | null {
  // "xap" is the prefix of the years before 2008, which some programs kept.
  const inXmp = xmpText(xmp, 'xmp:Rating', 'xap:Rating');
  const rating = inXmp === null ? exif && ratingInExif(exif) : Number.parseInt(inXmp, 10);
  return rating !== null && rating >= 0 && rating <= 5 ? rating : null;
}

function ratingInExif({ image, makerNote }: Exif): number | null {
  const tag = makerNote && MAKERS_RATING[makerNote.maker];
  return numberOf(image, RATING) ?? (tag && makerNote.directory ? numberOf(makerNote.directory, tag) : null);
}
