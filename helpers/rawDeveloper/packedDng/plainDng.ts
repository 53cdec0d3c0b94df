import { chunk } from 'es-toolkit';
import { type PackedPicture, packedPictureOf } from './picture.ts';

const LONG = 4;
const ENTRY_BYTES = 12;

/** The tags that are only true of the samples as they were stored, or of their place on the sensor. */
const OUTDATED = [
  ...[273, 278, 279, 317, 322, 323, 324, 325, 339, 50719, 50720, 50975, 52547],
  ...[50712, 50713, 50714, 50715, 50716, 50829, 50830, 51009],
];

/** The same DNG with its unpacked picture, or with some rows of it. */
export function plainDng(
  file: Uint8Array,
  samples: Uint16Array,
  part?: { top: number; rows: number },
): Uint8Array {
  const picture = packedPictureOf(file);
  if (!picture) throw new Error('The file holds no packed picture');
  const { top, rows } = part ?? { top: 0, rows: picture.active.h };
  const rowLength = picture.active.w * picture.channels;
  return withPicture(file, picture, rows, samples.subarray(top * rowLength, (top + rows) * rowLength));
}

/** A DNG without its picture, from which LibRaw can still read the metadata. */
export const dngWithoutSamples = (file: Uint8Array, picture: PackedPicture) =>
  withPicture(file, picture, picture.active.h, new Uint16Array());

function withPicture(
  file: Uint8Array,
  { directory, channels, active }: PackedPicture,
  height: number,
  samples: Uint16Array,
): Uint8Array {
  const { isLittleEndian, pointer } = directory;
  // Values begin at even places.
  const samplesAt = file.length + (file.length % 2);
  const directoryAt = samplesAt + samples.byteLength;
  const own = new Map([
    [254, 0], // the main picture
    [256, active.w],
    [257, height],
    [258, 16], // bits of a sample
    [259, 1], // not compressed
    // One tile.
    [322, active.w],
    [323, height],
    [324, samplesAt],
    [325, 2 * active.w * height * channels],
    [50717, 65_535], // white level
  ]);
  const tagOf = ([first = 0, second = 0]: number[]) =>
    isLittleEndian ? first + 256 * second : 256 * first + second;
  const kept = chunk([...directory.entries], ENTRY_BYTES).filter(
    (entry) => !own.has(tagOf(entry)) && !OUTDATED.includes(tagOf(entry)),
  );
  const entries = [...kept, ...[...own].map(([tag, value]) => entryOf(tag, value, isLittleEndian))].sort(
    (a, b) => tagOf(a) - tagOf(b),
  );

  const dng = new Uint8Array(directoryAt + 2 + ENTRY_BYTES * entries.length + 4);
  const view = new DataView(dng.buffer);
  dng.set(file);
  dng.set(new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength), samplesAt);
  if (!isLittleEndian) Buffer.from(dng.buffer, samplesAt, samples.byteLength).swap16();
  view.setUint16(directoryAt, entries.length, isLittleEndian);
  dng.set(entries.flat(), directoryAt + 2);
  view.setUint32(pointer, directoryAt, isLittleEndian);
  return dng;
}

function entryOf(tag: number, value: number, isLittleEndian: boolean): number[] {
  const entry = new DataView(new ArrayBuffer(ENTRY_BYTES));
  entry.setUint16(0, tag, isLittleEndian);
  entry.setUint16(2, LONG, isLittleEndian);
  entry.setUint32(4, 1, isLittleEndian);
  entry.setUint32(8, value, isLittleEndian);
  return [...new Uint8Array(entry.buffer)];
}
