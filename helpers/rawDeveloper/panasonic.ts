import { findEntry } from './firstDirectory.ts';
import type { FullMetadata } from './libraw.ts';

const FORMAT_TAG = 0x002d;
const DATA_OFFSET_TAG = 0x0118;
/** The most pixels that 16 bytes hold, by format. Of the later formats LibRaw misses no byte. */
const PIXELS_PER_BLOCK: Partial<Record<number, number>> = { 4: 14, 5: 10 };

/** Where an RW2 file ends early, LibRaw repeats its last rows and says nothing. */
export function isCutPanasonicFile(file: Uint8Array, { raw_width, raw_height }: FullMetadata): boolean {
  const bytes = Buffer.from(file.buffer, 0, file.length);
  const [format, offset] = [FORMAT_TAG, DATA_OFFSET_TAG].map((tag) => findEntry(bytes, tag));
  if (bytes.toString('latin1', 0, 3) !== 'IIU' || !format || !offset) return false;
  const pixelsPerBlock = PIXELS_PER_BLOCK[bytes.readUInt16LE(format + 8)] ?? Infinity;
  return (
    bytes.readUInt32LE(offset + 8) + Math.floor((raw_width * raw_height) / pixelsPerBlock) * 16 > file.length
  );
}
