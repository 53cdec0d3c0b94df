/*
 * Stands in for Electron's images by keeping the bytes of a PNG as they are. Each way of creating
 * one ends in `imageFrom`, which checks the signature and reads the size without decoding any
 * pixels.
 */
import { readFileSync } from 'node:fs';
import type { NativeImage, Size } from 'electron';

type Image = Pick<NativeImage, 'isEmpty' | 'getSize' | 'toPNG' | 'toDataURL'>;

/** Pictures that are PNG already, which is all that the application makes. Anything else counts as empty. */
export const nativeImage = {
  createEmpty: (): Image => imageFrom(Buffer.alloc(0)),
  createFromBuffer: (bytes: Buffer): Image => imageFrom(bytes),
  // Without a comma, `indexOf` gives -1 and the whole text is decoded.
  createFromDataURL: (address: string): Image =>
    imageFrom(Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')),
  createFromPath(file: string): Image {
    try {
      return imageFrom(readFileSync(file));
    } catch {
      return imageFrom(Buffer.alloc(0));
    }
  },
};

const PNG_START = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');

function imageFrom(bytes: Buffer): Image {
  // Width and height occupy bytes 16 to 23, so shorter data must not be read.
  const isPng = bytes.length > 24 && bytes.subarray(0, 8).equals(PNG_START);
  const png = isPng ? bytes : Buffer.alloc(0);
  const size: Size = isPng
    ? { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }
    : { width: 0, height: 0 };
  return {
    isEmpty: () => !isPng,
    getSize: () => size,
    toPNG: () => png,
    toDataURL: () => `data:image/png;base64,${png.toString('base64')}`,
  };
}
