// After a failing card or a copy that broke off, a file can have its full length, with zeros in place of what is missing.
// In formats that are hardly compressed, or not at all, LibRaw takes them for samples.
import type { DevelopedPart } from './developPart.ts';
import type { FullMetadata, Library, RawSensorData } from './libraw.ts';
import { blackLevelOf } from './settings.ts';
import { turnedSize } from './turn.ts';

/** The smallest piece that file systems lose. */
const BLOCK_BYTES = 4096;
const SECTOR_BYTES = 512;
/** The samples before a lost block may end with so many zeros themselves, in the most compressed of these formats. */
const MAX_ZEROS_BEFORE = 16;
/** The shortest gap, in samples. A lost block holds at least twice as many, but some may lie beside the picture. */
const MIN_GAP = 1024;
/** A sensor's black is noise around its level. From this level on, it is never zero for so long. */
const MIN_BLACK_LEVEL = 8;

/** Whether samples are missing in the picture that the library has just developed. */
export function lacksSamples(
  library: Library,
  file: Uint8Array,
  metadata: FullMetadata,
  [part]: DevelopedPart[],
): boolean {
  if (!part || blackLevelOf(metadata, part.levels) < MIN_BLACK_LEVEL || !hasLostBlock(file)) return false;
  const sensorData = library.sensorData();
  return sensorData !== undefined && hasGap(sensorData, metadata);
}

/**
 * Quickly rules out almost every file that is whole: lost blocks begin on a sector, and a camera's own padding mostly
 * doesn't.
 */
function hasLostBlock(file: Uint8Array): boolean {
  let wasEmpty = false;
  for (let start = 0; start + BLOCK_BYTES <= file.length; start += BLOCK_BYTES) {
    const isEmpty =
      file[start] === 0 && file.subarray(start, start + BLOCK_BYTES).every((byte) => byte === 0);
    if (isEmpty && !wasEmpty && beginsOnSector(file, start)) return true;
    wasEmpty = isEmpty;
  }
  return false;
}

/**
 * Whether the zeros around a place begin on a sector. The samples before them may end with a few zeros of their own.
 */
function beginsOnSector(file: Uint8Array, place: number): boolean {
  let start = place;
  while (start > 0 && file[start - 1] === 0) start--;
  return (place - start) % SECTOR_BYTES <= MAX_ZEROS_BEFORE;
}

function hasGap({ data, raw_width }: RawSensorData, metadata: FullMetadata): boolean {
  const { width, height } = turnedSize(metadata, metadata.flip);
  const { left_margin, top_margin } = metadata;
  const count = width * height;
  const isZero = (index: number) =>
    data[(top_margin + Math.floor(index / width)) * raw_width + left_margin + (index % width)] === 0;

  for (let index = 0; index < count; index += MIN_GAP) {
    if (!isZero(index)) continue;
    let [start, end] = [index, index];
    while (start > 0 && isZero(start - 1)) start--;
    while (end < count && isZero(end)) end++;
    // Bars that a camera leaves empty are made of whole rows or columns. A gap begins or ends within a row, and has
    // picture above its beginning and below its end.
    const beginsInRow = start % width > 0 && start > width && !isZero(start - width);
    const endsInRow = end % width > 0 && end + width <= count && !isZero(end - 1 + width);
    if (end - start >= MIN_GAP && (beginsInRow || endsInRow)) return true;
    index = end;
  }
  return false;
}
