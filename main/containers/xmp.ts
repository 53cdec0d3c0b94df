import { ownBoxAt } from './boxes.ts';
import { type ByteRange, type Bytes, wholeOf } from './bytes.ts';
import { containerOf, jpegOfRaf } from './exif.ts';
import { readHeif } from './heif.ts';
import { jpegParts } from './jpeg.ts';
import { pngMetadata } from './png.ts';
import { findValue, firstDirectory } from './tiff.ts';

const XMP = 700;
const XMP_BOX = 'be7acfcb97a942e89c71999491e3afac';

/** The text of the XMP data inside a file, whatever the container; empty when it has none. */
export function findXmp(bytes: Bytes): string {
  if (containerOf(bytes) === 'png') return pngMetadata(bytes, 'xmp')?.toString() ?? '';
  const range = rangeOfXmp(bytes);
  return (range && bytes.at(range.offset, range.length)?.toString()) ?? '';
}

function rangeOfXmp(bytes: Bytes): ByteRange | null {
  switch (containerOf(bytes)) {
    case 'tiff': {
      const image = firstDirectory(bytes, 0);
      return image && findValue(image, XMP);
    }
    case 'raf':
      return jpegParts(bytes, jpegOfRaf(bytes)?.offset)?.xmp ?? null;
    case 'jpeg':
      return jpegParts(bytes)?.xmp ?? null;
    case 'boxes':
      return readHeif(bytes)?.xmp ?? ownBoxAt(bytes, wholeOf(bytes), XMP_BOX);
    default:
      return null;
  }
}
