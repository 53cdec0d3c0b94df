/** The PNG in which masks are stored: red, with the coverage for alpha. It is never held in memory at its full size. */
import { groupBy, isEqual, range, sortBy } from 'es-toolkit';
import type { Size } from '../../../common/base/size.ts';
import { MASK_TILE_SIDE, maskCollector, type RegionMask } from '../repair/regionMask.ts';
import { bigEndian, deflateRuns, type Run } from './deflateRuns.ts';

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
/** A chunk's length and type stand before its data, its checksum after. */
const BEFORE_DATA = 8;
const AFTER_DATA = 4;
/** Of compressed bytes, which grow a thousandfold. */
const PORTION = 4096;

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

/** Null for a file that `writeMaskPng` has not written. Rejects when it is damaged. */
export async function readMaskPng(file: Uint8Array<ArrayBuffer>): Promise<SizedMask | null> {
  if (file.length < HEIGHT_AT + 4) return null;
  const view = new DataView(file.buffer, file.byteOffset);
  const size = { width: view.getUint32(WIDTH_AT), height: view.getUint32(HEIGHT_AT) };
  const head = headOf(size);
  if (!isEqual([...file.subarray(0, head.length)], head)) return null;
  const end = head.length + BEFORE_DATA + view.getUint32(head.length);
  if (!isEqual([...file.subarray(end + AFTER_DATA)], chunkOf('IEND', []))) return null;

  const { cover, toMask } = maskCollector();
  const rowLength = size.width + 1;
  let offset = 0;
  for await (const bytes of inflated(file.subarray(head.length + BEFORE_DATA, end))) {
    for (let at = nextPaintIn(bytes, 0); at < bytes.length; at = nextPaintIn(bytes, at + 1)) {
      const x = ((offset + at) % rowLength) - 1;
      // A filter for the row: another program has stored it again.
      if (x < 0) return null;
      cover(x, Math.floor((offset + at) / rowLength), bytes[at] ?? 0);
    }
    offset += bytes.length;
  }
  if (offset !== rowLength * size.height) throw new Error('The pixels of the mask do not fit its size');
  return { mask: toMask(), size };
}

function nextPaintIn(bytes: Uint8Array, start: number): number {
  let at = start;
  while (at < bytes.length && bytes[at] === 0) at++;
  return at;
}

/** Lets the window draw in between. */
function inflated(compressed: Uint8Array<ArrayBuffer>): ReadableStream<Uint8Array> {
  let at = 0;
  const portions = new ReadableStream<BufferSource>({
    async pull(stream) {
      await scheduler.yield();
      if (at < compressed.length) stream.enqueue(compressed.subarray(at, at + PORTION));
      else stream.close();
      at += PORTION;
    },
  });
  return portions.pipeThrough(new DecompressionStream('deflate'));
}

/** The rows, each after a zero that says it is not filtered. */
function runsOf(mask: RegionMask, { width, height }: Size): Run[] {
  const runs: Run[] = [];
  const add = (value: number, length: number) => {
    const last = runs.at(-1);
    if (last?.value === value) last.length += length;
    else if (length > 0) runs.push({ value, length });
  };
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

function crc32Of(bytes: readonly number[]): number {
  let crc = -1;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc;
}
