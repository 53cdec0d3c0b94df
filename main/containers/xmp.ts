import { ownBoxAt } from './boxes.ts';
import { type ByteRange, type Bytes, wholeOf } from './bytes.ts';
import { containerOf, jpegOfRaf } from './exif.ts';
import { readHeif } from './heif.ts';
import { jpegParts } from './jpeg.ts';
import { pngParts } from './png.ts';
import { findValue, firstDirectory } from './tiff.ts';

const XMP = 700;
const XMP_BOX = 'be7acfcb97a942e89c71999491e3afac';

/** The XMP data inside a file, whatever the container. */
export function findXmp(bytes: Bytes): ByteRange | null {
  switch (containerOf(bytes)) {
    case 'tiff': {
      const image = firstDirectory(bytes, 0);
      return image && findValue(image, XMP);
    }
    case 'raf':
      return jpegParts(bytes, jpegOfRaf(bytes)?.offset)?.xmp ?? null;
    case 'jpeg':
      return jpegParts(bytes)?.xmp ?? null;
    case 'png':
      return pngParts(bytes)?.xmp ?? null;
    case 'boxes':
      return readHeif(bytes)?.xmp ?? ownBoxAt(bytes, wholeOf(bytes), XMP_BOX);
    case null:
      return null;
  }
}
