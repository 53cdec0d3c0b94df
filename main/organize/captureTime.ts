// Finds when a still was taken, as "2024-05-17" and whatever the file has written after the date.
import { type Bytes, bytesOf, type Exif, exifAt, findExif, textOf } from '../containers/index.ts';

const DATE_TIME_ORIGINAL = 36867;
const DATE_TIME_DIGITIZED = 36868;
const DATE_TIME = 306;

const TIFF_HEADERS = ['II*\0', 'MM\0*'];
const TIFF_HEADER_SCAN_BYTES = 512 * 1024;

const DATE = String.raw`(?:19|20)\d\d[:-](?:0[1-9]|1[0-2])[:-](?:0[1-9]|[12]\d|3[01])`;
const TIME = String.raw`[ T](?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d(?:\.\d{1,6})?`;
const LABEL = 'DateTimeOriginal|CreateDate|DateCreated|DateTimeDigitized|DateTime';
const LABELLED_TIME_PATTERN = new RegExp(String.raw`(?:${LABEL})[^\r\n]{0,200}?(${DATE}(?:${TIME})?)`);
const CAPTURE_TIME_PATTERN = new RegExp(String.raw`\b${DATE}(?:${TIME})?\b`, 'g');

export const readCaptureTimeFromExif = (bytes: Bytes): string | null => captureTimeOf(findExif(bytes));

/** For files whose structure tells nothing: looks for Exif data anywhere in their first bytes, then for a date in text. */
export function readCaptureTimeFromPrefix(prefix: Buffer): string | null {
  const offset = findTiffHeaderOffset(prefix);
  const exif =
    offset === undefined ? null : exifAt(bytesOf(prefix), { offset, length: prefix.length - offset });
  return captureTimeOf(exif) ?? searchText(prefix.toString('latin1'));
}

function captureTimeOf(exif: Exif | null): string | null {
  if (!exif) return null;
  const { photo, image } = exif;
  return (
    normalizeCaptureTime(photo && textOf(photo, DATE_TIME_ORIGINAL)) ??
    // Older RAW files have it in their first directory.
    normalizeCaptureTime(textOf(image, DATE_TIME_ORIGINAL)) ??
    normalizeCaptureTime(photo && textOf(photo, DATE_TIME_DIGITIZED)) ??
    normalizeCaptureTime(textOf(image, DATE_TIME))
  );
}

function findTiffHeaderOffset(prefix: Buffer): number | undefined {
  const searched = prefix.subarray(0, Math.max(0, Math.min(prefix.length - 4, TIFF_HEADER_SCAN_BYTES + 4)));
  const found = TIFF_HEADERS.flatMap((header) => {
    for (let at = searched.indexOf(header); at >= 0; at = searched.indexOf(header, at + 1)) {
      const first = header.startsWith('II') ? prefix.readUInt32LE(at + 4) : prefix.readUInt32BE(at + 4);
      if (first >= 8 && at + first + 2 <= prefix.length) return at;
    }
    return [];
  });
  return found.length > 0 ? Math.min(...found) : undefined;
}

function searchText(text: string): string | null {
  const labelled = normalizeCaptureTime(LABELLED_TIME_PATTERN.exec(text)?.[1]);
  if (labelled) return labelled;
  for (const [date] of text.matchAll(CAPTURE_TIME_PATTERN)) {
    const time = normalizeCaptureTime(date);
    if (time) return time;
  }
  return null;
}

/** Null for what no camera with a set clock writes, such as 0000:00:00. */
export function normalizeCaptureTime(text: string | null | undefined): string | null {
  const written = text?.trim().match(/^(\d{4})[:-](\d{2})[:-](\d{2})(.*)$/);
  if (!written) return null;
  const time = `${written[1]}-${written[2]}-${written[3]}${written[4]}`;
  return isPlausibleCaptureTime(time) ? time : null;
}

function isPlausibleCaptureTime(text: string): boolean {
  const year = Number(text.slice(0, 4));
  const clock = /^[ T](\d{2}:\d{2}:\d{2})/.exec(text.slice(10))?.[1] ?? '00:00:00';
  const written = `${text.slice(0, 10)}T${clock}.000Z`;
  // A day or an hour that doesn't exist comes back as another, or as none.
  return year >= 1980 && year <= 2100 && new Date(written).toJSON() === written;
}
