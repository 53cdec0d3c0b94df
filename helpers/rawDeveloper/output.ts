// The KVR16 file, into which all threads write their parts side by side.
import { closeSync, openSync, truncateSync, writeFileSync, writeSync } from 'node:fs';
import type { RawImageData } from 'libraw-wasm';
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';
import { KVR16_BYTES_PER_PIXEL, KVR16_HEADER_BYTES, kvr16Header } from '../../common/decoding/kvr16.ts';

export interface Output extends Size {
  path: string;
}

/**
 * Has to run before the first `writePart`, which opens the file with `r+` and so can't create it.
 */
export function createOutput({ path, width, height }: Output): void {
  writeFileSync(path, kvr16Header(width, height));
  // Lengthens the file to its final size, so that parts can be written at their places in whatever
  // order they are ready.
  truncateSync(path, KVR16_HEADER_BYTES + width * height * KVR16_BYTES_PER_PIXEL);
}

/** `pixels` fill the rectangle `developed` of the picture; those inside `kept` are written. */
export function writePart(output: Output, pixels: Uint8Array, developed: Rectangle, kept: Rectangle): void {
  // Rows as wide as the picture follow each other without a break in the file, so one write takes
  // them all. Narrower ones have pixels of other parts between them.
  const rowsAtOnce = kept.w === output.width ? kept.h : 1;
  const file = openSync(output.path, 'r+');
  try {
    for (let y = kept.y; y < kept.y + kept.h; y += rowsAtOnce) {
      // With `developed` at x 90, y 190 and 120 wide, and `kept` at x 100, y 200, the first pixel
      // is number 10 × 120 + 10 = 1210.
      const from = ((y - developed.y) * developed.w + kept.x - developed.x) * KVR16_BYTES_PER_PIXEL;
      const rows = pixels.subarray(from, from + rowsAtOnce * kept.w * KVR16_BYTES_PER_PIXEL);
      writeAll(file, rows, KVR16_HEADER_BYTES + (y * output.width + kept.x) * KVR16_BYTES_PER_PIXEL);
    }
  } finally {
    closeSync(file);
  }
}

/**
 * `writeSync` may write fewer bytes than it was given, so this goes on from where it stopped.
 */
function writeAll(file: number, bytes: Uint8Array, position: number): void {
  for (let written = 0; written < bytes.length; )
    written += writeSync(file, bytes, written, bytes.length - written, position + written);
}

/** A monochrome sensor gives one sample for each pixel. */
export function rgbBytesOf({ data, colors }: RawImageData): Uint8Array {
  // No copy: the bytes share the picture's buffer, which the library empties when it is disposed,
  // so they must be written before.
  if (colors === 3) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
  if (colors !== 1) throw new Error(`The picture has ${colors} colours`);
  const rgb = new Uint16Array(data.length * 3);
  // Indexes 0 to 2 repeat sample 0, 3 to 5 sample 1, which gives a grey pixel each.
  for (let index = 0; index < rgb.length; index++) rgb[index] = data[Math.floor(index / 3)] ?? 0;
  return new Uint8Array(rgb.buffer);
}
