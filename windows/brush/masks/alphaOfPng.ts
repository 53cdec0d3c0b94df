/**
 * Reads a mask that another PNG writer has stored, a row at a time. The browser would decode the whole picture at
 * once, 180 MB for 45 megapixels, and be slow to give that back.
 */
import type { Size } from '../../../common/base/size.ts';
import { maskCollector } from '../repair/regionMask.ts';
import { inflate } from './inflate.ts';
import { crc32Of, type SizedMask } from './maskPng.ts';

const SIGNATURE_BYTES = 8;
/** The length and the type before a chunk's data, and the checksum after it. */
const CHUNK_FRAME_BYTES = 12;
const HEADER_BYTES = 13;
/** By colour type, for those with alpha, which is the last sample of a pixel. */
const SAMPLES_PER_PIXEL: Record<number, number | undefined> = { 4: 2, 6: 4 };
/** The window may draw after so many rows. */
const ROWS_AT_A_TIME = 64;
/** No canvas is larger. */
const LONGEST_SIDE = 65_535;

interface Layout extends Size {
  pixelBytes: number;
  sampleBytes: number;
}

/** Null for a PNG that is interlaced or has no alpha channel. Rejects when its pixels are damaged. */
export async function readAlphaOfPng(file: Uint8Array<ArrayBuffer>): Promise<SizedMask | null> {
  const layout = layoutOf(file);
  if (!layout) return null;
  const { width, height, pixelBytes } = layout;
  const { cover, toMask } = maskCollector();
  let [above, alpha] = [new Uint8Array(width), new Uint8Array(width)];
  let y = 0;
  const stream = await new Blob(chunksOf(file, 'IDAT')).bytes();
  for (const row of inflatedRows(stream, 1 + width * pixelBytes)) {
    if (y === height) break;
    if (unfilterAlpha(row, layout, above, alpha)) for (const [x, value] of paintIn(alpha)) cover(x, y, value);
    [above, alpha] = [alpha, above];
    if (++y % ROWS_AT_A_TIME === 0) await scheduler.yield();
  }
  if (y < height) throw new Error(`The PNG ends after ${y} of ${height} rows`);
  return { mask: toMask(), size: { width, height } };
}

function* paintIn(alpha: Uint8Array): Generator<[x: number, coverage: number]> {
  for (let x = 0; x < alpha.length; x++) if (alpha[x]) yield [x, alpha[x] ?? 0];
}

function layoutOf(file: Uint8Array<ArrayBuffer>): Layout | null {
  const [header] = chunksOf(file, 'IHDR');
  if (header?.length !== HEADER_BYTES) throw new Error('The PNG has no header');
  const view = new DataView(header.buffer, header.byteOffset);
  const [width, height] = [view.getUint32(0), view.getUint32(4)];
  if (Math.min(width, height) === 0 || Math.max(width, height) > LONGEST_SIDE)
    throw new Error(`The PNG has ${width}x${height} pixels`);
  const samples = SAMPLES_PER_PIXEL[view.getUint8(9)];
  const sampleBytes = view.getUint8(8) / 8;
  const isInterlaced = view.getUint8(12) !== 0;
  if (!samples || isInterlaced || ![1, 2].includes(sampleBytes)) return null;
  return { width, height, pixelBytes: samples * sampleBytes, sampleBytes };
}

/** The data of all chunks of one type. */
function chunksOf(file: Uint8Array<ArrayBuffer>, type: string): Uint8Array<ArrayBuffer>[] {
  const view = new DataView(file.buffer, file.byteOffset);
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  for (let at = SIGNATURE_BYTES; at + CHUNK_FRAME_BYTES <= file.length; ) {
    const length = view.getUint32(at);
    const end = at + 8 + length;
    if (String.fromCharCode(...file.subarray(at + 4, at + 8)) === type) {
      if (end + 4 > file.length || crc32Of(file.subarray(at + 4, end)) !== view.getInt32(end))
        throw new Error(`The PNG has a damaged ${type} chunk`);
      chunks.push(file.subarray(at + 8, end));
    }
    at += length + CHUNK_FRAME_BYTES;
  }
  return chunks;
}

/** Each row comes in the same buffer. */
function* inflatedRows(stream: Uint8Array, rowBytes: number) {
  const row = new Uint8Array(rowBytes);
  let filled = 0;
  for (const bytes of inflate(stream))
    for (let at = 0; at < bytes.length; ) {
      const part = bytes.subarray(at, at + rowBytes - filled);
      row.set(part, filled);
      at += part.length;
      filled = (filled + part.length) % rowBytes;
      if (filled === 0) yield row;
    }
}

/**
 * Fills `alpha`, and answers whether the row has paint. A filter predicts each byte from the same byte of the pixels
 * to the left and above, so the colours need not be read.
 */
function unfilterAlpha(
  row: Uint8Array,
  { pixelBytes, sampleBytes }: Layout,
  above: Uint8Array,
  alpha: Uint8Array,
): boolean {
  const filter = row[0] ?? 0;
  if (filter > 4) throw new Error(`The PNG has a row with the unknown filter ${filter}`);
  let [left, corner, painted] = [0, 0, 0];
  for (let x = 0, at = 1 + pixelBytes - sampleBytes; x < alpha.length; x++, at += pixelBytes) {
    const up = above[x] ?? 0;
    const isNearPaint = (left | up | corner) !== 0;
    left = ((row[at] ?? 0) + (isNearPaint ? predicted(filter, left, up, corner) : 0)) & 255;
    alpha[x] = left;
    corner = up;
    painted |= left;
  }
  return painted !== 0;
}

/** The filters None, Sub, Up, Average and Paeth (RFC 2083, section 6). */
function predicted(filter: number, left: number, up: number, corner: number): number {
  if (filter === 0) return 0;
  if (filter === 1) return left;
  if (filter === 2) return up;
  if (filter === 3) return (left + up) >> 1;
  const fromLeft = Math.abs(up - corner);
  const fromUp = Math.abs(left - corner);
  const fromCorner = Math.abs(left + up - 2 * corner);
  if (fromLeft <= fromUp && fromLeft <= fromCorner) return left;
  return fromUp <= fromCorner ? up : corner;
}
