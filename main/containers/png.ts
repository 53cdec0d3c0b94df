import type { ByteRange, Bytes } from './bytes.ts';

export interface PngParts {
  width: number;
  height: number;
  /** Per channel. */
  bits: number;
  /** The TIFF structure of the Exif data. */
  exif: ByteRange | null;
  xmp: ByteRange | null;
}

const XMP_HEADING = 'XML:com.adobe.xmp\0';

const SIGNATURE = '89504e470d0a1a0a';
/** More than any program writes before the picture data. */
const MAX_CHUNKS = 1024;

/** What stands in a PNG before its picture data; null when it is none. */
export function pngParts(bytes: Bytes): PngParts | null {
  const start = bytes.at(0, 25);
  if (start?.toString('hex', 0, 8) !== SIGNATURE) return null;
  const parts: PngParts = {
    width: start.readUInt32BE(16),
    height: start.readUInt32BE(20),
    bits: start.readUInt8(24),
    exif: null,
    xmp: null,
  };
  let offset = 8;
  for (let count = 0; count < MAX_CHUNKS; count++) {
    const header = bytes.at(offset, 8);
    const type = header?.toString('latin1', 4);
    if (!header || type === 'IDAT') break;
    const length = header.readUInt32BE(0);
    const content = { offset: offset + 8, length };
    if (type === 'eXIf') parts.exif = content;
    if (type === 'iTXt' && startsWith(bytes, content, XMP_HEADING)) parts.xmp = content;
    // Each chunk ends with a check sum.
    offset += 8 + length + 4;
  }
  return parts;
}

const startsWith = (bytes: Bytes, { offset }: ByteRange, heading: string) =>
  bytes.at(offset, heading.length)?.toString('latin1') === heading;
