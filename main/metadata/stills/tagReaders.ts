import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  type Directory,
  directoryOf,
  type Exif,
  findValue,
  numbersOf,
  textOf,
} from '../../containers/index.ts';

/** Takes one value out of a directory of tags; null when it is absent. */
type TagReader<Value> = (from: Directory, exif: Exif) => Value | null;

/** Where the members of a record come from: a maker's tags, or the standard ones. */
export type TagReaders = { [Member in keyof FileMetadata]?: TagReader<NonNullable<FileMetadata[Member]>> };

/** The members that have a value. */
export function readAll<Fields extends FileMetadata>(
  readers: { [Member in keyof Fields]: TagReader<Fields[Member]> },
  from: Directory,
  exif: Exif,
): Partial<Fields> {
  const record: Partial<Fields> = {};
  for (const member in readers) {
    const value = readers[member](from, exif);
    if (value !== null) record[member] = value;
  }
  return record;
}

/**
 * The types of raw data and text. Older cameras put a number into some of the same tags, which is not taken for a text.
 */
const TEXT_TYPES = [1, 2, 7, 129];

/** What cameras fill a text with when they have nothing to say, or what is no text at all. */
const NOTHING = /^(-+|0+|n\/a|unknown.*)?$|\p{Cc}/iu;

export const text =
  (tag: number): TagReader<string> =>
  (from) => {
    const isText = TEXT_TYPES.includes(findValue(from, tag)?.type ?? 0);
    const value = isText ? textOf(from, tag) : null;
    return value === null || NOTHING.test(value) ? null : value;
  };

/** One number of those that a tag holds. */
export const number =
  (tag: number, index = 0): TagReader<number> =>
  (from) => {
    const value = numbersOf(from, tag, index + 1)[index];
    return value !== undefined && Number.isFinite(value) ? value : null;
  };

export const mapped =
  <Value, Result>(reader: TagReader<Value>, convert: (value: Value) => Result | null): TagReader<Result> =>
  (from, exif) => {
    const value = reader(from, exif);
    return value === null ? null : convert(value);
  };

/** Names for what a camera writes as a number or as a short text of its own. */
export const named = (reader: TagReader<number | string>, names: Record<number | string, string>) =>
  mapped(reader, (value) => names[value] ?? null);

export const firstOf =
  <Value>(...readers: TagReader<Value>[]): TagReader<Value> =>
  (from, exif) => {
    for (const reader of readers) {
      const value = reader(from, exif);
      if (value !== null) return value;
    }
    return null;
  };

/** Reads in the directory that a tag holds. */
export const within =
  <Value>(tag: number, reader: TagReader<Value>): TagReader<Value> =>
  (from, exif) => {
    const below = directoryOf(from, tag);
    return below && reader(below, exif);
  };
