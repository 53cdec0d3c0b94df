/*
 * Lays out a TIFF file of a single strip. All offsets follow from the lengths of the parts, so
 * they are known before anything is written, and the parts then go out in one pass.
 */
import { closeSync, openSync, writeFileSync } from 'node:fs';
import type { Picture } from './picture.ts';

// Types of values.
const SHORT = 3;
const LONG = 4;
const BYTES = 7;

const BITS_AT = 8;
const PIXELS_AT = 16;

/** Writes an uncompressed TIFF file: header, pixels, colour profile, and last the directory that describes them. */
export function writeTiff(filePath: string, picture: Picture, iccProfile: Uint8Array): void {
  const { width, height, samples } = picture;
  const bits = samples.BYTES_PER_ELEMENT * 8;
  const profileAt = PIXELS_AT + samples.byteLength;
  const fields = [
    [256, LONG, 1, width],
    [257, LONG, 1, height],
    [258, SHORT, 3, BITS_AT],
    [259, SHORT, 1, 1], // not compressed
    [262, SHORT, 1, 2], // red, green, blue
    [273, LONG, 1, PIXELS_AT],
    [277, SHORT, 1, 3],
    [278, LONG, 1, height],
    [279, LONG, 1, samples.byteLength],
  ];
  // TIFF wants the fields in ascending order of their tags, so this one has to stay last.
  if (iccProfile.length > 0) fields.push([34675, BYTES, iccProfile.length, profileAt]);

  const header = Buffer.alloc(PIXELS_AT);
  header.write('II*');
  header.writeUInt32LE(profileAt + iccProfile.length, 4);
  // Three SHORTs don't fit into the four bytes of a field's value, so they lie in the header, at
  // 8, 10 and 12.
  for (const channel of [0, 1, 2]) header.writeUInt16LE(bits, BITS_AT + 2 * channel);

  const directory = Buffer.alloc(2 + 12 * fields.length + 4);
  directory.writeUInt16LE(fields.length);
  for (const [index, [tag = 0, type = 0, count = 0, value = 0]] of fields.entries()) {
    const at = 2 + 12 * index;
    directory.writeUInt16LE(tag, at);
    directory.writeUInt16LE(type, at + 2);
    directory.writeUInt32LE(count, at + 4);
    // In little-endian order a single SHORT written as a LONG still has its bytes first, where
    // readers look for it.
    directory.writeUInt32LE(value, at + 8);
  }

  const file = openSync(filePath, 'w');
  try {
    for (const part of [header, samples, iccProfile, directory]) writeFileSync(file, part);
  } finally {
    closeSync(file);
  }
}
