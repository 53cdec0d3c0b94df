// The directories of a TIFF structure in memory. Whatever the file doesn't hold reads as 0.

const SHORT = 3;
const ENTRY_BYTES = 12;
const SUB_DIRECTORIES = 330;
/** More than any camera writes. */
const MAX_DIRECTORIES = 128;
const MAX_NUMBERS = 65_536;

export interface Directory {
  isLittleEndian: boolean;
  /**
   * Where in the file the entry for a tag is: two bytes each of tag and type, four of count, and four that hold the
   * value or its offset.
   */
  findEntry(tag: number): number | null;
  /** Empty when the tag is absent. */
  numbersOf(tag: number): number[];
}

/** The first directory, and those below it. None when the file is no TIFF structure. */
export function directoriesOf(file: Uint8Array): Directory[] {
  const order = String.fromCharCode(...file.subarray(0, 2));
  if (order !== 'II' && order !== 'MM') return [];
  const isLittleEndian = order === 'II';
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  const numberAt = (offset: number, size: number) => {
    if (offset + size > file.length) return 0;
    return size === 2 ? view.getUint16(offset, isLittleEndian) : view.getUint32(offset, isLittleEndian);
  };

  function directoryAt(start: number): Directory {
    const end = Math.min(file.length, start + 2 + ENTRY_BYTES * numberAt(start, 2));
    const findEntry = (tag: number) => {
      for (let entry = start + 2; entry + ENTRY_BYTES <= end; entry += ENTRY_BYTES)
        if (numberAt(entry, 2) === tag) return entry;
      return null;
    };
    const numbersOf = (tag: number) => {
      const entry = findEntry(tag);
      if (entry === null) return [];
      const size = numberAt(entry + 2, 2) === SHORT ? 2 : 4;
      const count = Math.min(numberAt(entry + 4, 4), MAX_NUMBERS);
      const values = count * size > 4 ? numberAt(entry + 8, 4) : entry + 8;
      return Array.from({ length: count }, (_, index) => numberAt(values + index * size, size));
    };
    return { isLittleEndian, findEntry, numbersOf };
  }

  const first = directoryAt(numberAt(4, 4));
  return [first, ...first.numbersOf(SUB_DIRECTORIES).slice(0, MAX_DIRECTORIES).map(directoryAt)];
}
