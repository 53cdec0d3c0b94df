// The form in which helper programs exchange 16-bit pictures: a header, then red, green and blue of each pixel.

export const KVR16_MAGIC = 'KVR16RGB';
export const KVR16_HEADER_BYTES = 16;
export const KVR16_BYTES_PER_PIXEL = 6;

export function kvr16Header(width: number, height: number): Uint8Array {
  const header = new Uint8Array(KVR16_HEADER_BYTES);
  header.set([...KVR16_MAGIC].map((letter) => letter.charCodeAt(0)));
  const numbers = new DataView(header.buffer);
  numbers.setUint32(8, width, true);
  numbers.setUint32(12, height, true);
  return header;
}
