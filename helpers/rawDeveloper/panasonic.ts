import type { FullMetadata } from './libraw.ts';
import { directoriesOf } from './tiffDirectories.ts';

/** "U", where other TIFF structures have 42. */
const MARK = 0x55;
const FORMAT_TAG = 0x002d;
const DATA_OFFSET_TAG = 0x0118;
/**
 * The most pixels that 16 bytes hold, by format. In files of later formats, LibRaw notices itself when bytes are
 * missing.
 */
const PIXELS_PER_BLOCK: Partial<Record<number, number>> = { 4: 14, 5: 10 };

/** Where an RW2 file ends early, LibRaw repeats its last rows and says nothing. */
export function isCutPanasonicFile(file: Uint8Array, { raw_width, raw_height }: FullMetadata): boolean {
  if (file[2] !== MARK) return false;
  const [first] = directoriesOf(file);
  const [format] = first?.numbersOf(FORMAT_TAG) ?? [];
  const [offset] = first?.numbersOf(DATA_OFFSET_TAG) ?? [];
  if (!format || !offset) return false;
  const pixelsPerBlock = PIXELS_PER_BLOCK[format] ?? Infinity;
  return offset + Math.floor((raw_width * raw_height) / pixelsPerBlock) * 16 > file.length;
}
