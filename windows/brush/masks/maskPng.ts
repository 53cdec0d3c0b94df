/** The PNG in which masks are stored: red, with the coverage for alpha. It is never held in memory at its full size. */
import { groupBy, range, sortBy } from 'es-toolkit';
import { areSameBytes } from '../../../common/base/bytes.ts';
import type { Size } from '../../../common/base/size.ts';
import { MASK_TILE_SIDE, maskCollector, type RegionMask } from '../repair/regionMask.ts';
import { addRun, bigEndian, deflateRuns, inflateRuns, type Run } from './deflateRuns.ts';

export interface SizedMask {
  mask: RegionMask;
  size: Size;
}

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
/** Eight bits for each pixel, which are a place in the palette; not interlaced. */
const PIXEL_FORMAT = [8, 3, 0, 0, 0];
const COVERAGES = range(256);
const WIDTH_AT = 16;
const HEIGHT_AT = 20;
/** A chunk's length and type stand before its data. */
const BEFORE_DATA = 8;

/** All that comes before the pixels. */
function headOf({ width, height }: Size): number[] {
  const palette = COVERAGES.flatMap(() => [255, 0, 0]);
  return [
    ...SIGNATURE,
    ...chunkOf('IHDR', [...bigEndian(width), ...bigEndian(height), ...PIXEL_FORMAT]),
    ...chunkOf('PLTE', palette),
    ...chunkOf('tRNS', COVERAGES),
  ];
}

export function writeMaskPng({ mask, size }: SizedMask): Uint8Array<ArrayBuffer> {
  const pixels = chunkOf('IDAT', deflateRuns(runsOf(mask, size)));
  return Uint8Array.from([...headOf(size), ...pixels, ...chunkOf('IEND', [])]);
}

/** Null for any file but those that `writeMaskPng` writes, so also for one of them that is damaged. */
export function readMaskPng(file: Uint8Array): SizedMask | null {
  if (file.length < HEIGHT_AT + 4) return null;
  const view = new DataView(file.buffer, file.byteOffset);
  const size = { width: view.getUint32(WIDTH_AT), height: view.getUint32(HEIGHT_AT) };
  const head = headOf(size);
  if (!areSameBytes(file.subarray(0, head.length), Uint8Array.from(head))) return null;
  const mask = maskOfRuns(inflateRuns(file.subarray(head.length + BEFORE_DATA)), size);
  return mask && areSameBytes(writeMaskPng({ mask, size }), file) ? { mask, size } : null;
}

/** Null when they are not the rows of a picture of this size. */
function maskOfRuns(runs: readonly Run[], { width, height }: Size): RegionMask | null {
  const { cover, toMask } = maskCollector();
  const rowLength = width + 1;
  let offset = 0;
  for (const { value, length } of runs) {
    const [x, y] = [(offset % rowLength) - 1, Math.floor(offset / rowLength)];
    offset += length;
    if (value === 0) continue;
    if (x < 0 || x + length > width) return null;
    for (let step = 0; step < length; step++) cover(x + step, y, value);
  }
  return offset === rowLength * height ? toMask() : null;
}

/** The rows, each after a zero that says it is not filtered. */
function runsOf(mask: RegionMask, { width, height }: Size): Run[] {
  const runs: Run[] = [];
  const add = (value: number, length: number) => addRun(runs, value, length);
  const tileRows = groupBy(sortBy([...mask.values()], [({ rect }) => rect.x]), ({ rect }) => rect.y);
  for (let y = 0; y < height; y++) {
    add(0, 1);
    let x = 0;
    for (const { rect, bytes } of tileRows[y - (y % MASK_TILE_SIDE)] ?? []) {
      add(0, rect.x - x);
      const rowStart = (y - rect.y) * rect.w - rect.x;
      for (x = rect.x; x < Math.min(width, rect.x + rect.w); x++) add(bytes[rowStart + x] ?? 0, 1);
    }
    add(0, width - x);
  }
  return runs;
}

function chunkOf(type: string, data: Iterable<number>): number[] {
  const content = [...new TextEncoder().encode(type), ...data];
  return [...bigEndian(content.length - type.length), ...content, ...bigEndian(crc32Of(content))];
}

export function crc32Of(bytes: Iterable<number>): number {
  let crc = -1;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc;
}
