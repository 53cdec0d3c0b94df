// From the texts of a file's metadata, such as "f/2.8" and "24 mm", back to numbers.
import { MAX_LONG, type Rational } from './tiffEntries.ts';

const MAX_DECIMALS = 9;

/** A fraction as it is written, or the number that the text begins with, to as many decimals as it has and as fit. */
export function parseRational(text: string): Rational | null {
  const fraction = /^(\d+)\/(\d+)$/.exec(text);
  if (fraction) return [Number(fraction[1]), Number(fraction[2])];
  const value = Number.parseFloat(text);
  if (!Number.isFinite(value)) return null;
  const decimals = text.includes('.') ? text.length - text.indexOf('.') - 1 : 0;
  let denominator = 10 ** Math.min(decimals, MAX_DECIMALS);
  while (denominator > 1 && Math.round(value * denominator) > MAX_LONG) denominator /= 10;
  return [Math.round(value * denominator), denominator];
}

export const numberToRational = (value: number): Rational =>
  Number.isInteger(value) ? [value, 1] : [Math.round(value * 1000), 1000];

// Stored metadata may be of any earlier version, so these take any value.
const textOf = (value: unknown) => String(value ?? '').trim();

export const parseIso = (iso: unknown) => Number.parseInt(textOf(iso), 10);
export const parseExposureTime = (exposureTime: unknown) => parseRational(textOf(exposureTime));
export const parseAperture = (aperture: unknown) => parseRational(textOf(aperture).replace(/^f\/?\s*/i, ''));
export const parseFocalLength = (focalLength: unknown) =>
  parseRational(textOf(focalLength).replace(/\s*mm$/i, ''));

export function numberOfRational(rational: Rational | null): number | undefined {
  return rational && rational[1] !== 0 ? rational[0] / rational[1] : undefined;
}

export function parseWholeFocalLength(focalLength: unknown): number | undefined {
  const millimetres = numberOfRational(parseFocalLength(focalLength));
  return millimetres === undefined ? undefined : Math.round(millimetres);
}

/** Degrees, minutes and seconds, without the sign. */
export function coordinateToRationals(coordinate: number): Rational[] {
  const degrees = Math.abs(coordinate);
  const minutes = (degrees - Math.floor(degrees)) * 60;
  const milliseconds = Math.round((minutes - Math.floor(minutes)) * 60 * 1000);
  return [
    [Math.floor(degrees), 1],
    [Math.floor(minutes), 1],
    [milliseconds, 1000],
  ];
}

/** The first eight bytes name the encoding. */
export function encodeUserComment(comment: string): Buffer {
  if (/^\p{ASCII}*$/u.test(comment)) return Buffer.from(`ASCII\0\0\0${comment}`, 'latin1');
  return Buffer.concat([Buffer.from('UNICODE\0', 'latin1'), Buffer.from(comment, 'utf16le')]);
}
