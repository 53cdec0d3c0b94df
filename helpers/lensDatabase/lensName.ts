/** Cameras and the database spell one lens differently: "EF100mm f/2.8L" here, "Canon EF 100mm F2.8 L" there. */
import { difference, uniq } from 'es-toolkit';
import type { Range } from './database.ts';

export interface LensName {
  focalRange: Range | null;
  /** Wide open, at the two ends of a zoom. */
  apertureRange: Range | null;
  /** All else, in lower case. */
  words: string[];
}

interface NameMatch {
  /** From 0 to 1. */
  score: number;
  /** Whether the database's name says all that the camera's does, and names no other edition of the lens. */
  isComplete: boolean;
}

const NUMBERS = String.raw`(\d+(?:\.\d+)?)(?:\s*-\s*(\d+(?:\.\d+)?))?`;
const FOCAL_LENGTHS = new RegExp(String.raw`${NUMBERS}\s*mm`);
const APERTURES = new RegExp(String.raw`(?:(?<![a-z])f\s*/?\s*|1:)${NUMBERS}`);
/** As in "Summicron 1:2/50" and "Batis 2/25": the aperture first. */
const APERTURE_BY_FOCAL_LENGTH = new RegExp(`(?:1:)?${NUMBERS}/${NUMBERS}`);
/** As in "LUMIX G VARIO 12-32/F3.5-5.6". */
const FOCAL_LENGTH_BY_APERTURE = new RegExp(`${NUMBERS}/f${NUMBERS}`);

/** Sigma's lines are written out or not. */
const SHORT_FORMS: Record<string, string> = { art: 'a', contemporary: 'c', sports: 's' };
/** Words that tell lenses of otherwise equal names apart. */
const EDITIONS = ['ii', 'iii', 'iv', 'g2', 'converter', 'extender', 'teleconverter'];
/** The code of a model or a year, or a special edition's other barrel. The database mostly leaves them out. */
const OPTICALLY_IRRELEVANT = /^([a-z]?\d{3}|se)$/;
/** All that Nikon's reflex cameras know of a lens besides its numbers. */
const TRAITS = ['d', 'e', 'g', 'vr'];
/** Cameras round apertures to their own steps. */
const APERTURE_TOLERANCE = 0.06;
const FOCAL_TOLERANCE = 0.02;

export function parseLensName(text: string): LensName {
  let rest = text.toLowerCase();
  const take = (pattern: RegExp) => {
    const found = pattern.exec(rest);
    rest = rest.replace(pattern, ' ');
    return found;
  };
  const rangeIn = (found: RegExpExecArray | null, group = 1): Range | null => {
    const min = Number(found?.[group]);
    return min > 0 ? [min, Number(found?.[group + 1] ?? min)] : null;
  };

  const inMillimetres = take(FOCAL_LENGTHS);
  const focalFirst = inMillimetres ? null : take(FOCAL_LENGTH_BY_APERTURE);
  const apertureFirst = inMillimetres || focalFirst ? null : take(APERTURE_BY_FOCAL_LENGTH);
  return {
    focalRange: rangeIn(inMillimetres) ?? rangeIn(focalFirst) ?? rangeIn(apertureFirst, 3),
    apertureRange: rangeIn(focalFirst, 3) ?? rangeIn(apertureFirst) ?? rangeIn(take(APERTURES)),
    words: uniq(wordsOf(rest).map((word) => SHORT_FORMS[word] ?? word)),
  };
}

export const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

/** Whether it only describes a lens, as "18-55mm f/3.5-5.6 G VR" does, which fits several. */
export const isMereDescription = ({ words }: LensName) => words.every((word) => TRAITS.includes(word));

/** Null when they can't be the same lens. Either side may leave the maker out. */
export function matchLensName(ofCamera: LensName, ofDatabase: LensName, maker: string): NameMatch | null {
  if (!agree(ofCamera.focalRange, ofDatabase.focalRange, FOCAL_TOLERANCE)) return null;
  if (ofCamera.apertureRange && !agree(ofCamera.apertureRange, ofDatabase.apertureRange, APERTURE_TOLERANCE))
    return null;

  const makerWords = wordsOf(maker);
  const asked = difference(ofCamera.words, makerWords);
  const known = difference(ofDatabase.words, makerWords);
  const missing = difference(asked, known).filter((word) => !OPTICALLY_IRRELEVANT.test(word));
  const surplus = difference(known, asked);
  const isOtherEdition = !isMereDescription(ofCamera) && surplus.some((word) => EDITIONS.includes(word));
  return {
    score: 1 / (1 + 2 * missing.length + surplus.length / 4),
    isComplete: missing.length === 0 && !isOtherEdition,
  };
}

function agree(some: Range | null, other: Range | null, tolerance: number): boolean {
  if (!some || !other) return false;
  return Math.abs(some[0] / other[0] - 1) <= tolerance && Math.abs(some[1] / other[1] - 1) <= tolerance;
}
