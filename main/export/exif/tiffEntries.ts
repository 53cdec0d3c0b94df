// The entries of a TIFF directory, little-endian. Each function answers null for a value that its field can't hold, so
// that one odd value costs one tag and not all of the camera's data.

export interface ExifEntry {
  tag: number;
  type: number;
  count: number;
  data: Buffer;
}

export type Rational = readonly [numerator: number, denominator: number];

const TIFF_TYPE = { Byte: 1, Ascii: 2, Short: 3, Long: 4, Rational: 5, Undefined: 7 };
const MAX_SHORT = 0xffff;
export const MAX_LONG = 0xffff_ffff;

const fits = (value: unknown, max: number): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= max;

/** One byte for each character; those beyond Latin-1 become "?". */
export function asciiEntry(tag: number, value: unknown): ExifEntry | null {
  if (typeof value !== 'string' || value === '') return null;
  const text = value.replaceAll('\0', ' ').replace(/[\u{100}-\u{10ffff}]/gu, '?');
  const data = Buffer.from(`${text}\0`, 'latin1');
  return { tag, type: TIFF_TYPE.Ascii, count: data.length, data };
}

export function byteEntry(tag: number, values: readonly number[]): ExifEntry {
  return { tag, type: TIFF_TYPE.Byte, count: values.length, data: Buffer.from(values) };
}

export function undefinedEntry(tag: number, data: Buffer): ExifEntry {
  return { tag, type: TIFF_TYPE.Undefined, count: data.length, data };
}

export function shortEntry(tag: number, value: unknown): ExifEntry | null {
  if (!fits(value, MAX_SHORT)) return null;
  const data = Buffer.alloc(2);
  data.writeUInt16LE(value);
  return { tag, type: TIFF_TYPE.Short, count: 1, data };
}

export function longEntry(tag: number, value: number): ExifEntry {
  return { tag, type: TIFF_TYPE.Long, count: 1, data: longs([value]) };
}

/** For numbers from 0 on. One that can be negative, such as an exposure compensation, needs TIFF's signed type 10. */
export function rationalEntry(tag: number, values: readonly (Rational | null)[] | null): ExifEntry | null {
  const parts = values?.flat();
  if (!parts?.every((part) => fits(part, MAX_LONG))) return null;
  return { tag, type: TIFF_TYPE.Rational, count: parts.length / 2, data: longs(parts) };
}

function longs(values: readonly number[]): Buffer {
  const data = Buffer.alloc(4 * values.length);
  for (const [index, value] of values.entries()) data.writeUInt32LE(value, 4 * index);
  return data;
}
