/*
 * Builds the bytes of small TIFF, JPEG and box files in memory. A TIFF grows in one buffer that
 * the writer's methods share: payloads and directories are appended and return their offsets,
 * which outer directories then store. `file` comes last, as it fills in the header with the offset
 * of the first directory.
 */
import { VALUE_TYPES } from '../../common/decoding/tiffValues.ts';

/** Small files for tests, as cameras lay them out, with headers of pictures in place of pictures. */

export interface Entry {
  tag: number;
  type: number;
  value: number[] | Buffer;
}

export const short = (tag: number, ...value: number[]): Entry => ({ tag, type: 3, value });
export const long = (tag: number, ...value: number[]): Entry => ({ tag, type: 4, value });
export const data = (tag: number, value: Buffer): Entry => ({ tag, type: 7, value });
export const text = (tag: number, value: string): Entry => ({
  tag,
  type: 2,
  value: Buffer.from(`${value}\0`),
});

export const bytes = (...values: (number | string | Buffer)[]): Buffer =>
  Buffer.concat(
    values.map((value) => (typeof value === 'number' ? Buffer.from([value]) : Buffer.from(value))),
  );

/**
 * Keeps the last `length` bytes, so a value too large for them loses its high part unnoticed.
 * 0x1234 in two bytes gives 12 34, or 34 12 for `II`.
 */
export function uint(value: number, length: 2 | 4 | 8, order: 'II' | 'MM' = 'MM'): Buffer {
  const big = Buffer.alloc(8);
  big.writeBigUInt64BE(BigInt(value));
  const cut = big.subarray(8 - length);
  return order === 'MM' ? cut : cut.reverse();
}

/** Collects payloads and directories, inner ones first, since each must be known by its offset. */
export function tiffWriter(order: 'II' | 'MM', magic = 42) {
  const isBig = magic === 43;
  const pointer = isBig ? 8 : 4;
  const number = (value: number, length: 2 | 4 | 8) => uint(value, length, order);
  // Room for the header, so that the offsets already count from the start of the file.
  let body = Buffer.alloc(isBig ? 16 : 8);

  const add = (payload: Buffer): number => {
    const offset = body.length;
    // The zero after an odd payload keeps the next offset even.
    body = Buffer.concat([body, payload, Buffer.alloc(payload.length % 2)]);
    return offset;
  };
  const storedValue = ({ type, value }: Entry): Buffer => {
    const size = VALUE_TYPES[type]?.size === 2 ? 2 : 4;
    return Buffer.isBuffer(value) ? value : Buffer.concat(value.map((each) => number(each, size)));
  };
  const entryOf = (entry: Entry): Buffer => {
    const value = storedValue(entry);
    // Three shorts take 6 bytes: with 4-byte pointers they move to the body and leave their offset
    // here, with 8-byte ones they stay in the entry.
    const field = value.length > pointer ? number(add(value), pointer) : value;
    const padded = Buffer.concat([field, Buffer.alloc(pointer - field.length)]);
    return bytes(number(entry.tag, 2), number(entry.type, 2), number(entry.value.length, pointer), padded);
  };
  return {
    add,
    directory(entries: Entry[], next = 0): number {
      // Must come before `add`: large values are appended here, and the directory starts after
      // them.
      const written = entries.map(entryOf);
      return add(bytes(number(entries.length, isBig ? 8 : 2), ...written, number(next, pointer)));
    },
    file(first: number): Buffer {
      const sizes = isBig ? bytes(number(8, 2), number(0, 2)) : '';
      bytes(order, number(magic, 2), sizes, number(first, pointer)).copy(body);
      return body;
    },
  };
}

/** The header of a JPEG; the marker C3 makes it lossless, as sensor data is. */
export function jpeg(
  width: number,
  height: number,
  { marker = 0xc0, segments = '' }: { marker?: number; segments?: Buffer | string } = {},
): Buffer {
  const frame = bytes(0xff, marker, uint(11, 2), 8, uint(height, 2), uint(width, 2), 1, 1, 0x11, 0);
  // The length 8 covers its own two bytes and the six of 'pixels'.
  return bytes(0xff, 0xd8, segments, frame, 0xff, 0xda, uint(8, 2), 'pixels', 0xff, 0xd9);
}

export const segment = (marker: number, ...content: (number | string | Buffer)[]): Buffer =>
  bytes(0xff, marker, uint(bytes(...content).length + 2, 2), ...content);

/**
 * The size counts itself and the four letters of the type, hence the 8.
 */
export const box = (type: string, ...content: (number | string | Buffer)[]): Buffer =>
  bytes(uint(bytes(...content).length + 8, 4), type, ...content);
