import type { Bytes } from './bytes.ts';
import { containerOf } from './exif.ts';
import { jpegParts } from './jpeg.ts';
import { pngMetadata } from './png.ts';
import { dataOf, firstDirectory } from './tiff.ts';

const IPTC = 33723;
/** What each entry about the picture begins with. The entry's number and its length follow. */
const ENTRY = [0x1c, 2];

/** A text of a file's IPTC data by its number, such as 55 for the day on which the picture was taken. */
export function findIptcText(bytes: Bytes, entry: number): string | null {
  const data = findIptc(bytes);
  const start = data?.indexOf(Buffer.from([...ENTRY, entry, 0])) ?? -1;
  return data && start >= 0 ? data.toString('utf8', start + 5, start + 5 + (data[start + 4] ?? 0)) : null;
}

function findIptc(bytes: Bytes): Buffer | null {
  switch (containerOf(bytes)) {
    case 'jpeg': {
      const range = jpegParts(bytes)?.iptc;
      return range ? bytes.at(range.offset, range.length) : null;
    }
    case 'tiff': {
      const image = firstDirectory(bytes, 0);
      return image && dataOf(image, IPTC);
    }
    case 'png':
      return pngMetadata(bytes, 'iptc');
    default:
      return null;
  }
}
