// The directories of a TIFF structure in memory. Whatever the file doesn't hold reads as 0.
import { range } from 'es-toolkit';
import { LONG, SHORT, VALUE_TYPES, type ValueType } from '../../common/decoding/tiffValues.ts';

const ENTRY_BYTES = 12;
const SUB_DIRECTORIES = 330;
/** More than any camera writes. */
const MAX_DIRECTORIES = 128;
const MAX_NUMBERS = 65_536;

export interface Directory {
  isLittleEndian: boolean;
  /** Where in the file the offset of the directory stands. */
  pointer: number;
  /** All entries, as they are stored. */
  entries: Uint8Array;
  /**
   * Where in the file the entry for a tag is: two bytes each of tag and type, four of count, and four that hold the
   * value or its offset.
   */
  findEntry(tag: number): number | null;
  /** Where in the file the value itself is. */
  findValue(tag: number): { type: ValueType; count: number; offset: number } | null;
  /** Empty when the tag is absent. */
  numbersOf(tag: number): number[];
}

/** The first directory, and those below it. None when the file is no TIFF structure. */
export function directoriesOf(file: Uint8Array): Directory[] {
  const order = String.fromCharCode(...file.subarray(0, 2));
  if (order !== 'II' && order !== 'MM') return [];
  const isLittleEndian = order === 'II';
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  const numberAt = (offset: number, { size, read }: ValueType) =>
    offset + size > file.length ? 0 : read(view, offset, isLittleEndian);

  function directoryAt(pointer: number): Directory {
    const start = numberAt(pointer, LONG);
    const end = Math.min(file.length, start + 2 + ENTRY_BYTES * numberAt(start, SHORT));
    const findEntry = (tag: number) => {
      for (let entry = start + 2; entry + ENTRY_BYTES <= end; entry += ENTRY_BYTES)
        if (numberAt(entry, SHORT) === tag) return entry;
      return null;
    };
    const findValue = (tag: number) => {
      const entry = findEntry(tag);
      const type = entry !== null && VALUE_TYPES[numberAt(entry + 2, SHORT)];
      if (!type) return null;
      const count = numberAt(entry + 4, LONG);
      return { type, count, offset: count * type.size > 4 ? numberAt(entry + 8, LONG) : entry + 8 };
    };
    const numbersOf = (tag: number) => {
      const { type = LONG, count = 0, offset = 0 } = findValue(tag) ?? {};
      return range(Math.min(count, MAX_NUMBERS)).map((index) => numberAt(offset + index * type.size, type));
    };
    return {
      isLittleEndian,
      pointer,
      entries: file.subarray(start + 2, end),
      findEntry,
      findValue,
      numbersOf,
    };
  }

  const first = directoryAt(4);
  const { count = 0, offset = 0 } = first.findValue(SUB_DIRECTORIES) ?? {};
  return [first, ...range(Math.min(count, MAX_DIRECTORIES)).map((index) => directoryAt(offset + 4 * index))];
}
