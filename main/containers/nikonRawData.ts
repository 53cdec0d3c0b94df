import { type Bytes, isInside } from './bytes.ts';
import { inspectFile } from './cameraFile.ts';
import { allDirectories, type Directory, findValue, numbersOf } from './tiff.ts';

const PAYLOADS = [
  { offsets: 273, lengths: 279 },
  { offsets: 324, lengths: 325 },
  { offsets: 513, lengths: 514 },
];

/** SHORT, LONG and IFD. */
const OFFSET_TYPES = [3, 4, 13];
const MAX_OFFSETS = 65536;
/** Only the directories are needed, and a whole card is looked at. */
const FIRST_READ_BYTES = 4 * 1024;

/**
 * Whether everything that a Nikon RAW file refers to is inside the file, so that it was copied whole. True
 * for files of other kinds; false for one that can't be read.
 */
export async function hasCompleteNikonRawData(path: string): Promise<boolean> {
  return (
    !/\.(nef|nrw)$/i.test(path) || ((await inspectFile(path, holdsAllPayloads, FIRST_READ_BYTES)) ?? false)
  );
}

function holdsAllPayloads(bytes: Bytes): boolean {
  let count = 0;
  for (const directory of allDirectories(bytes)) {
    if (!directory) return false;
    for (const { offsets, lengths } of PAYLOADS) {
      const found = payloadsIn(directory, offsets, lengths);
      if (found === null) return false;
      count += found;
    }
  }
  return count > 0;
}

/** How many payloads a pair of tags names; null when one of them isn't wholly in the file. */
function payloadsIn(directory: Directory, offsetTag: number, lengthTag: number): number | null {
  const offsets = offsetListIn(directory, offsetTag);
  const lengths = offsetListIn(directory, lengthTag);
  if (!offsets || !lengths || offsets.length !== lengths.length) return null;
  const ranges = offsets.map((offset, index) => ({ offset, length: lengths[index] ?? 0 }));
  const payloads = ranges.filter(({ offset, length }) => offset !== 0 || length !== 0);
  const isWhole = payloads.every(
    (payload) => payload.offset > 0 && payload.length > 0 && isInside(payload, directory.tiff.bytes.size),
  );
  return isWhole ? payloads.length : null;
}

/** None when the tag is absent, null when it can't be trusted. */
function offsetListIn(directory: Directory, tag: number): number[] | null {
  const value = findValue(directory, tag);
  if (!value) return [];
  if (!OFFSET_TYPES.includes(value.type) || value.count > MAX_OFFSETS) return null;
  const numbers = numbersOf(directory, tag);
  return numbers.length === value.count ? numbers : null;
}
