// The form in which helper programs exchange 16-bit pictures: a header, then red, green and blue of each pixel.

const MAGIC = 'KVR16RGB';
const HEADER_BYTES = 16;
const BYTES_PER_PIXEL = 6;

export interface Kvr16Image {
  width: number;
  height: number;
  /** A view of the buffer that was read. */
  pixelData: Uint8Array;
}

/** Null when the bytes are not a whole picture in this form. */
export function parseNikonSDKRaw16(bytes: Uint8Array): Kvr16Image | null {
  if (bytes.byteLength < HEADER_BYTES) return null;
  const header = Buffer.from(bytes.buffer, bytes.byteOffset, HEADER_BYTES);
  if (header.toString('latin1', 0, MAGIC.length) !== MAGIC) return null;

  const width = header.readUInt32LE(8);
  const height = header.readUInt32LE(12);
  if (width === 0 || height === 0) return null;
  const pixelData = bytes.subarray(HEADER_BYTES);
  const expected = width * height * BYTES_PER_PIXEL;
  if (pixelData.byteLength === expected) return { width, height, pixelData };
  console.warn(
    `[kvr16] size mismatch: expected=${expected} actual=${pixelData.byteLength} ${width}x${height}`,
  );
  return null;
}

export function buildKvr16Buffer(width: number, height: number, pixelData: Uint8Array): Buffer {
  const buffer = Buffer.allocUnsafeSlow(HEADER_BYTES + pixelData.byteLength);
  buffer.write(MAGIC, 'latin1');
  buffer.writeUInt32LE(width, 8);
  buffer.writeUInt32LE(height, 12);
  buffer.set(pixelData, HEADER_BYTES);
  return buffer;
}
