import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  type Directory,
  directoryOf,
  type Exif,
  findValue,
  numbersOf,
  textOf,
} from '../../containers/index.ts';

/** Takes one value out of a directory of tags; null when it doesn't tell. */
export type Reading<Value> = (from: Directory, exif: Exif) => Value | null;

/** Where the members of a record come from: a maker's tags, or the standard ones. */
export type Readings = { [Member in keyof FileMetadata]?: Reading<NonNullable<FileMetadata[Member]>> };

/** The members that are told. */
export function readAll<Told extends FileMetadata>(
  readings: { [Member in keyof Told]: Reading<Told[Member]> },
  from: Directory,
  exif: Exif,
): Partial<Told> {
  const record: Partial<Told> = {};
  for (const member in readings) {
    const value = readings[member](from, exif);
    if (value !== null) record[member] = value;
  }
  return record;
}

/** Raw data and text; a number is none, though older cameras use some tags for either. */
const TEXT_TYPES = [1, 2, 7, 129];

/** What cameras fill a text with when they have nothing to say, or what is no text at all. */
const NOTHING = /^(-+|0+|n\/a|unknown.*)?$|\p{Cc}/iu;

export const text =
  (tag: number): Reading<string> =>
  (from) => {
    const isText = TEXT_TYPES.includes(findValue(from, tag)?.type ?? 0);
    const value = isText ? textOf(from, tag) : null;
    return value === null || NOTHING.test(value) ? null : value;
  };

/** One number of those that a tag holds. */
export const number =
  (tag: number, index = 0): Reading<number> =>
  (from) => {
    const value = numbersOf(from, tag, index + 1)[index];
    return value !== undefined && Number.isFinite(value) ? value : null;
  };

export const shown =
  <Value, Shown>(reading: Reading<Value>, show: (value: Value) => Shown | null): Reading<Shown> =>
  (from, exif) => {
    const value = reading(from, exif);
    return value === null ? null : show(value);
  };

/** Names for what a camera writes as a number or as a short text of its own. */
export const named = (reading: Reading<number | string>, names: Record<number | string, string>) =>
  shown(reading, (value) => names[value] ?? null);

export const firstOf =
  <Value>(...readings: Reading<Value>[]): Reading<Value> =>
  (from, exif) => {
    for (const reading of readings) {
      const value = reading(from, exif);
      if (value !== null) return value;
    }
    return null;
  };

/** Reads in the directory that a tag holds. */
export const within =
  <Value>(tag: number, reading: Reading<Value>): Reading<Value> =>
  (from, exif) => {
    const below = directoryOf(from, tag);
    return below && reading(below, exif);
  };
