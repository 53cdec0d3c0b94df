// Finds out whether strips or tiles of sensor data are missing, where LibRaw passes over them in silence.

import type { FullMetadata } from './libraw.ts';
import { SENSOR_DATA } from './packedDng/picture.ts';
import { directoriesOf } from './tiffDirectories.ts';

const [COMPRESSION, PHOTOMETRIC] = [259, 262];
const [STRIP_OFFSETS, STRIP_LENGTHS, TILE_OFFSETS] = [273, 279, 324];
const [JPEG, SONY] = [7, 32767];

/**
 * Only directories with sensor data count, so a broken preview doesn't matter. One missing piece
 * in one of them is enough.
 */
export function lacksPieces(file: Uint8Array, metadata: FullMetadata): boolean {
  return directoriesOf(file).some(({ numbersOf }) => {
    if (!SENSOR_DATA.includes(numbersOf(PHOTOMETRIC)[0] ?? 0)) return false;
    const [compression] = numbersOf(COMPRESSION);
    const offsets = [...numbersOf(STRIP_OFFSETS), ...numbersOf(TILE_OFFSETS)];
    if (offsets.some((offset) => offset >= file.length)) return true;
    // A JPEG stream begins with the bytes FF D8, so two zeros there mean that the piece's data are
    // lost.
    if (compression === JPEG) return offsets.some((offset) => file[offset] === 0 && file[offset + 1] === 0);
    const [offset = 0] = offsets;
    const [length = 0] = numbersOf(STRIP_LENGTHS);
    // With a byte for each sample, 6000 × 4000 samples at offset 1,000,000 need a file of at least
    // 25,000,000 bytes.
    const hasByteForEachSample = length === metadata.raw_width * metadata.raw_height;
    return compression === SONY && hasByteForEachSample && offset + length > file.length;
  });
}
