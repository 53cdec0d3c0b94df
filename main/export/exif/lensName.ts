// What the name of a lens tells about it.
import type { ExifSourceMetadata } from '../../../common/export/exportFile.ts';
import { numberToRational } from './exifValues.ts';
import type { Rational } from './tiffEntries.ts';

const FOCAL_RANGE = /(\d+(?:\.\d+)?)(?:\s*-\s*(\d+(?:\.\d+)?))?\s*mm/i;
const APERTURE_RANGE = /(?:f\/?|F)\s*(\d+(?:\.\d+)?)(?:\s*-\s*(?:f\/?|F)?\s*(\d+(?:\.\d+)?))?/;

/** The make by the words in a lens's name. The first that matches holds. */
const MAKES = Object.entries({
  NIKON: /\b(NIKKOR|NIKON)\b/,
  FUJIFILM: /\b(FUJINON|FUJIFILM)\b/,
  CANON: /\bCANON\b/,
  SONY: /\bSONY\b/,
  SIGMA: /\bSIGMA\b/,
  TAMRON: /\bTAMRON\b/,
  SAMYANG: /\b(SAMYANG|ROKINON)\b/,
  TOKINA: /\bTOKINA\b/,
  ZEISS: /\bZEISS\b/,
  VOIGTLANDER: /\bVOIGTL[AÄ]NDER\b/,
  LEICA: /\bLEICA\b/,
  PANASONIC: /\b(PANASONIC|LUMIX)\b/,
  OLYMPUS: /\b(OLYMPUS|M\.?ZUIKO|OM SYSTEM)\b/,
  PENTAX: /\bPENTAX\b/,
  RICOH: /\bRICOH\b/,
});

/** The shortest and the longest focal length, and the widest aperture at each. */
export function parseLensSpecification(lensModel: string): Rational[] | null {
  const focal = FOCAL_RANGE.exec(lensModel);
  // In front of the focal length, an F may belong to the mount: "RF24-70mm F2.8".
  const aperture = focal && APERTURE_RANGE.exec(lensModel.slice(focal.index + focal[0].length));
  const numbers = [focal, aperture].flatMap((range) => {
    const [, first, second = first] = range ?? [];
    return [Number(first), Number(second)];
  });
  return numbers.every((number) => number > 0) ? numbers.map(numberToRational) : null;
}

/** The make that the camera recorded, or else the brand in the lens's name. */
export function inferLensMake({ lensMake, lensModel }: ExifSourceMetadata): string | undefined {
  const recorded = typeof lensMake === 'string' ? lensMake.replace(/[\0\s]+$/, '').trim() : '';
  const name = lensModel?.normalize('NFKC').toUpperCase() ?? '';
  return recorded || MAKES.find(([, words]) => words.test(name))?.[0];
}
