import { setImmediate as nextTurn } from 'node:timers/promises';
import {
  KVR16_BYTES_PER_PIXEL,
  KVR16_HEADER_BYTES,
  KVR16_MAGIC,
  kvr16Header,
} from '../../common/decoding/kvr16.ts';

export interface Kvr16Image {
  width: number;
  height: number;
  /** A view of the buffer that was read. */
  pixelData: Uint8Array;
}

/** Null when the bytes are not a whole picture in this form. */
export function parseNikonSDKRaw16(bytes: Uint8Array): Kvr16Image | null {
  if (bytes.byteLength < KVR16_HEADER_BYTES) return null;
  const header = Buffer.from(bytes.buffer, bytes.byteOffset, KVR16_HEADER_BYTES);
  if (header.toString('latin1', 0, KVR16_MAGIC.length) !== KVR16_MAGIC) return null;

  const width = header.readUInt32LE(8);
  const height = header.readUInt32LE(12);
  if (width === 0 || height === 0) return null;
  const pixelData = bytes.subarray(KVR16_HEADER_BYTES);
  const expected = width * height * KVR16_BYTES_PER_PIXEL;
  if (pixelData.byteLength === expected) return { width, height, pixelData };
  console.warn(
    `[kvr16] size mismatch: expected=${expected} actual=${pixelData.byteLength} ${width}x${height}`,
  );
  return null;
}

export function buildKvr16Buffer(width: number, height: number, pixelData: Uint8Array): Buffer {
  const buffer = withHeader(width, height, pixelData.byteLength);
  buffer.set(pixelData, KVR16_HEADER_BYTES);
  return buffer;
}

const SLICE_BYTES = 8 * 2 ** 20;

/** The same for a large picture, which would hold the event loop if it were copied in one go. */
export async function buildKvr16InSlices(
  width: number,
  height: number,
  pixelData: Uint8Array,
): Promise<Buffer> {
  const buffer = withHeader(width, height, pixelData.byteLength);
  for (let start = 0; start < pixelData.byteLength; start += SLICE_BYTES) {
    buffer.set(pixelData.subarray(start, start + SLICE_BYTES), KVR16_HEADER_BYTES + start);
    await nextTurn();
  }
  return buffer;
}

function withHeader(width: number, height: number, pixelBytes: number): Buffer {
  const buffer = Buffer.allocUnsafeSlow(KVR16_HEADER_BYTES + pixelBytes);
  buffer.set(kvr16Header(width, height));
  return buffer;
}
