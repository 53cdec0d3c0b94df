// Finds out whether strips or tiles of sensor data are missing, where LibRaw passes over them in silence.
import type { FullMetadata } from './libraw.ts';

const [COMPRESSION, PHOTOMETRIC, SUB_DIRECTORIES] = [259, 262, 330];
const [STRIP_OFFSETS, STRIP_LENGTHS, TILE_OFFSETS] = [273, 279, 324];
/** A colour filter array, and the same with its colours interpolated. */
const SENSOR_DATA = [32803, 34892];
const [JPEG, SONY] = [7, 32767];
/** More than any camera writes. */
const MAX_NUMBERS = 65_536;

/** The numbers that a directory has for a tag. */
type Directory = (tag: number) => number[];

export function lacksPieces(file: Uint8Array, metadata: FullMetadata): boolean {
  return directoriesOf(file).some((numbersOf) => {
    if (!SENSOR_DATA.includes(numbersOf(PHOTOMETRIC)[0] ?? 0)) return false;
    const [compression] = numbersOf(COMPRESSION);
    const offsets = [...numbersOf(STRIP_OFFSETS), ...numbersOf(TILE_OFFSETS)];
    if (compression === JPEG) return offsets.some((offset) => file[offset] === 0 && file[offset + 1] === 0);
    const [offset = 0] = offsets;
    const [length = 0] = numbersOf(STRIP_LENGTHS);
    const hasByteForEachSample = length === metadata.raw_width * metadata.raw_height;
    return compression === SONY && hasByteForEachSample && offset + length > file.length;
  });
}

/** The first directory of a TIFF structure, and those below it. */
function directoriesOf(file: Uint8Array): Directory[] {
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  const order = String.fromCharCode(...file.subarray(0, 2));
  if (order !== 'II' && order !== 'MM') return [];
  const numberAt = (offset: number, size: number) => {
    if (offset + size > file.length) return 0;
    return size === 2 ? view.getUint16(offset, order === 'II') : view.getUint32(offset, order === 'II');
  };

  const directoryAt =
    (start: number): Directory =>
    (tag) => {
      const end = start + 2 + 12 * numberAt(start, 2);
      for (let entry = start + 2; entry < end; entry += 12) {
        if (numberAt(entry, 2) !== tag) continue;
        const size = numberAt(entry + 2, 2) === 3 ? 2 : 4;
        const count = Math.min(numberAt(entry + 4, 4), MAX_NUMBERS);
        const values = count * size > 4 ? numberAt(entry + 8, 4) : entry + 8;
        return Array.from({ length: count }, (_, index) => numberAt(values + index * size, size));
      }
      return [];
    };
  const first = directoryAt(numberAt(4, 4));
  return [first, ...first(SUB_DIRECTORIES).map(directoryAt)];
}
