import { type ByteRange, type Bytes, isInside, partOf } from './bytes.ts';
import { containerOf } from './exif.ts';
import { readHeif } from './heif.ts';
import { hevcStreamSize } from './hevcStream.ts';
import { jpegParts, PROGRESSIVE } from './jpeg.ts';
import { findOrientation } from './orientation.ts';
import { previewRanges } from './previewRanges.ts';

export interface EmbeddedPreview extends ByteRange {
  /** An HLG capture may hold an HEVC picture in place of a JPEG: a bare stream, or a whole HEIF file. */
  format: 'jpeg' | 'hevc' | 'heif';
  width: number;
  height: number;
}

interface EmbeddedPreviews {
  /** Largest first. */
  previews: EmbeddedPreview[];
  /** The Exif orientation of the file, 1 to 8. Most cameras store the previews the same way up. */
  orientation: number;
}

/** The pictures that a file carries besides its own. A TIFF that is no RAW file may be a document of several pages. */
export function findEmbeddedPreviews(bytes: Bytes, isDocument = false): EmbeddedPreviews {
  const ranges = new Map(previewRanges(bytes, isDocument).map((part) => [part.offset, part]));
  const previews = [...ranges.values()].flatMap((range) => verify(bytes, range) ?? []);
  previews.sort((a, b) => b.width * b.height - a.width * a.height || b.length - a.length);
  return { previews, orientation: findOrientation(bytes) };
}

/** A range is a preview when it lies in the file, begins as a picture and states its size. */
function verify(bytes: Bytes, { offset, length }: ByteRange): EmbeddedPreview | null {
  if (!isInside({ offset, length }, bytes.size)) return null;
  const picture = pictureIn(partOf(bytes, { offset, length }));
  if (!picture || picture.width <= 0 || picture.height <= 0) return null;
  // No picture takes more room than its bare pixels; a wrong length must not fill the memory.
  const isPlausible = length <= picture.width * picture.height * 4 + 1024 * 1024;
  return isPlausible ? { offset, length, ...picture } : null;
}

function pictureIn(bytes: Bytes): Omit<EmbeddedPreview, keyof ByteRange> | null {
  const jpeg = jpegParts(bytes);
  if (jpeg) {
    // Lossless JPEGs hold sensor data.
    if (!jpeg.frame || jpeg.frame.marker > PROGRESSIVE) return null;
    return { format: 'jpeg', width: jpeg.frame.width, height: jpeg.frame.height };
  }
  const start = bytes.at(0, Math.min(bytes.size, 1024));
  const stream = start && hevcStreamSize(start);
  if (stream) return { format: 'hevc', ...stream };
  const heif = containerOf(bytes) === 'boxes' ? readHeif(bytes) : null;
  return heif && { format: 'heif', width: heif.width, height: heif.height };
}
