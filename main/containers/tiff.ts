import { LONG, LONG8, SHORT, VALUE_TYPES, type ValueType } from '../../common/decoding/tiffValues.ts';
import type { ByteRange, Bytes } from './bytes.ts';

/** A TIFF structure somewhere in a file: a whole RAW file, or the Exif data of any other. */
export interface Tiff {
  bytes: Bytes;
  /** Where in the file its offsets count from. */
  base: number;
  isLittleEndian: boolean;
  /** With 64-bit offsets, for files over 4 GB. */
  isBig: boolean;
}

export interface Directory {
  tiff: Tiff;
  /** Its raw entries, and where in the file they lie. */
  entries: DataView;
  offset: number;
  /** Offset of the next directory of the chain, 0 at its end. */
  next: number;
}

export interface Value extends ByteRange {
  type: number;
  count: number;
}

/** "II" and "MM". */
const LITTLE_ENDIAN = 0x4949;
const BIG_ENDIAN = 0x4d4d;

const STANDARD = 42;
const BIG = 43;
/** In place of 42: "RO" and "RS" of Olympus, "U" of Panasonic. */
const MAKERS_OWN = [0x4f52, 0x5352, 0x55];

/** How a directory's count and its offsets are stored, and the bytes that an entry takes. */
const LAYOUT = { counter: SHORT, pointer: LONG, entrySize: 12 };
const BIG_LAYOUT = { counter: LONG8, pointer: LONG8, entrySize: 20 };
const layoutOf = ({ isBig }: Tiff) => (isBig ? BIG_LAYOUT : LAYOUT);

/** More than any camera writes. */
const MAX_ENTRIES = 2048;
const MAX_DIRECTORIES = 128;
const MAX_VALUES = 65536;

const SUB_DIRECTORIES = 330;
const TEXT = 2;
const UNDEFINED = 7;

/** The TIFF structure whose header stands at the offset, with the offset of its first directory. */
function openTiff(bytes: Bytes, base: number): { tiff: Tiff; first: number } | null {
  const header = viewAt(bytes, base, 8);
  const order = header?.getUint16(0);
  if (!header || (order !== LITTLE_ENDIAN && order !== BIG_ENDIAN)) return null;
  const tiff = { bytes, base, isLittleEndian: order === LITTLE_ENDIAN, isBig: false };
  const magic = header.getUint16(2, tiff.isLittleEndian);
  if (magic === BIG) {
    const first = numberAt(tiff, base + 8, LONG8);
    return first === null ? null : { tiff: { ...tiff, isBig: true }, first };
  }
  const isKnown = magic === STANDARD || MAKERS_OWN.includes(magic);
  return isKnown ? { tiff, first: header.getUint32(4, tiff.isLittleEndian) } : null;
}

export function firstDirectory(bytes: Bytes, base: number): Directory | null {
  const opened = openTiff(bytes, base);
  return opened && directoryAt(opened.tiff, opened.first);
}

export function directoryAt(tiff: Tiff, offset: number): Directory | null {
  const { counter, pointer, entrySize } = layoutOf(tiff);
  const start = tiff.base + offset;
  const count = numberAt(tiff, start, counter);
  if (!count || count > MAX_ENTRIES) return null;
  const entries = viewAt(tiff.bytes, start + counter.size, count * entrySize);
  if (!entries) return null;
  const end = start + counter.size + entries.byteLength;
  return { tiff, entries, offset: start + counter.size, next: numberAt(tiff, end, pointer) ?? 0 };
}

export function nextDirectory({ tiff, next }: Directory): Directory | null {
  return next === 0 ? null : directoryAt(tiff, next);
}

/** The directory that a value points to, or that is the value itself, as in older maker notes. */
export function directoryOf(directory: Directory, tag: number): Directory | null {
  const value = findValue(directory, tag);
  if (value?.type === UNDEFINED) return directoryAt(directory.tiff, value.offset - directory.tiff.base);
  const offset = numberOf(directory, tag);
  return offset ? directoryAt(directory.tiff, offset) : null;
}

/**
 * The directories of the chain and those below them, each once. Null stands for one that can't be read,
 * or for the rest when there are absurdly many.
 */
export function* allDirectories(bytes: Bytes): Generator<Directory | null> {
  const opened = openTiff(bytes, 0);
  if (!opened) return;
  const offsets = new Set([opened.first]);
  for (const offset of offsets) {
    const directory = directoryAt(opened.tiff, offset);
    yield directory;
    if (!directory) continue;
    if (directory.next !== 0) offsets.add(directory.next);
    for (const below of numbersOf(directory, SUB_DIRECTORIES, MAX_DIRECTORIES + 1)) offsets.add(below);
    if (offsets.size > MAX_DIRECTORIES) return yield null;
  }
}

/** Where the value of a tag lies in the file, which needn't reach that far. */
export function findValue(directory: Directory, tag: number): Value | null {
  const { tiff, entries } = directory;
  const { pointer, entrySize } = layoutOf(tiff);
  const entry = entryOf(directory, tag, entrySize);
  if (entry === null) return null;
  const type = entries.getUint16(entry + 2, tiff.isLittleEndian);
  const count = pointer.read(entries, entry + 4, tiff.isLittleEndian);
  const size = VALUE_TYPES[type]?.size;
  if (size === undefined) return null;

  // A short value stands in place of its offset.
  const valueAt = entry + 4 + pointer.size;
  const length = count * size;
  const isShort = length <= pointer.size;
  const offset = isShort
    ? directory.offset + valueAt
    : tiff.base + pointer.read(entries, valueAt, tiff.isLittleEndian);
  return { type, count, offset, length };
}

function entryOf({ tiff, entries }: Directory, tag: number, entrySize: number): number | null {
  for (let entry = 0; entry < entries.byteLength; entry += entrySize) {
    if (entries.getUint16(entry, tiff.isLittleEndian) === tag) return entry;
  }
  return null;
}

/** The first number of a value; rationals as their quotient. */
export function numberOf(directory: Directory, tag: number): number | null {
  return numbersOf(directory, tag, 1)[0] ?? null;
}

/** Empty when the tag is absent, holds text, or its value isn't wholly in the file. */
export function numbersOf(directory: Directory, tag: number, most = MAX_VALUES): number[] {
  const { tiff } = directory;
  const value = findValue(directory, tag);
  const type = value && VALUE_TYPES[value.type];
  if (!type || value.type === TEXT || value.count > MAX_VALUES) return [];
  const count = Math.min(value.count, most);
  const data = viewAt(tiff.bytes, value.offset, count * type.size);
  if (!data) return [];
  return Array.from({ length: count }, (_, n) => type.read(data, n * type.size, tiff.isLittleEndian));
}

/** Up to its first zero, without the blanks that cameras fill up with. */
export function textOf(directory: Directory, tag: number): string | null {
  const data = dataOf(directory, tag);
  if (!data) return null;
  const end = data.indexOf(0);
  return data.toString('utf8', 0, end < 0 ? undefined : end).trim();
}

export function dataOf(directory: Directory, tag: number): Buffer | null {
  const value = findValue(directory, tag);
  return value && directory.tiff.bytes.at(value.offset, value.length);
}

function numberAt({ bytes, isLittleEndian }: Tiff, offset: number, type: ValueType): number | null {
  const data = viewAt(bytes, offset, type.size);
  return data && type.read(data, 0, isLittleEndian);
}

function viewAt(bytes: Bytes, offset: number, length: number): DataView | null {
  const data = bytes.at(offset, length);
  return data && new DataView(data.buffer, data.byteOffset, data.length);
}
