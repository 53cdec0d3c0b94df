import { range, sum } from 'es-toolkit';
import { type ByteRange, type Bytes, bytesOf } from './bytes.ts';
import { findValue, firstDirectory } from './tiff.ts';

/** What stands in a JPEG before its picture data. */
interface JpegParts {
  /** The first frame header. */
  frame: { width: number; height: number; bits: number; marker: number } | null;
  /** The TIFF structure of the Exif data. */
  exif: ByteRange | null;
  xmp: ByteRange | null;
  /** The block that holds the IPTC data. */
  iptc: ByteRange | null;
  /** The pieces of the colour profile, in order. */
  colorProfile: ByteRange[];
  /** The TIFF structure that lists further pictures in the same file. */
  pictureList: ByteRange | null;
}

/** More than any program writes. */
const MAX_SEGMENTS = 1024;

const HEADINGS = {
  exif: 'Exif\0\0',
  // A zero follows, or a blank.
  xmp: 'http://ns.adobe.com/xap/1.0/',
  iptc: 'Photoshop 3.0\0',
  colorProfile: 'ICC_PROFILE\0',
  pictureList: 'MPF\0',
};

/** The parts of the JPEG that begins at the offset; null when none begins there. */
export function jpegParts(bytes: Bytes, offset = 0): JpegParts | null {
  if (bytes.at(offset, 3)?.toString('hex') !== 'ffd8ff') return null;
  const parts: JpegParts = {
    frame: null,
    exif: null,
    xmp: null,
    iptc: null,
    colorProfile: [],
    pictureList: null,
  };
  for (const { marker, ...content } of segments(bytes, offset + 2)) {
    if (marker === 0xe1) {
      parts.exif ??= below(bytes, content, HEADINGS.exif);
      parts.xmp ??= below(bytes, content, HEADINGS.xmp);
    } else if (marker === 0xe2) {
      parts.pictureList ??= below(bytes, content, HEADINGS.pictureList);
      const piece = below(bytes, content, HEADINGS.colorProfile);
      // Each piece begins with its number and their count.
      if (piece) parts.colorProfile.push({ offset: piece.offset + 2, length: piece.length - 2 });
    } else if (marker === 0xed) {
      parts.iptc ??= below(bytes, content, HEADINGS.iptc);
    } else if (isFrameHeader(marker)) {
      const header = bytes.at(content.offset, 5);
      parts.frame ??= header && readFrame(header, marker);
    }
  }
  return parts;
}

/** Where the picture data of a file begins; null when it is no JPEG. */
export function startOfPictureData(bytes: Bytes): number | null {
  if (!jpegParts(bytes)) return null;
  let start = 2;
  for (const { offset, length } of segments(bytes, start)) start = offset + length;
  return start;
}

const readFrame = (header: Buffer, marker: number) => ({
  width: header.readUInt16BE(3),
  height: header.readUInt16BE(1),
  bits: header.readUInt8(0),
  marker,
});

/** Null when the bytes are no JPEG or hold no frame. */
export function getJpegDimensions(jpeg: Buffer): { w: number; h: number } | null {
  const frame = jpegParts(bytesOf(jpeg))?.frame;
  return frame ? { w: frame.width, h: frame.height } : null;
}

/**
 * The highest marker of a frame header that every program can show. JPEGs with a higher one are lossless, or coded in a
 * way that no browser knows.
 */
export const PROGRESSIVE = 0xc2;

export const END_OF_IMAGE = Buffer.of(0xff, 0xd9);
/**
 * Half of the smallest piece that a failing card or a broken copy leaves empty. So each such piece fills a whole block
 * of this size, wherever it begins.
 */
const EMPTY_BYTES = 2048;

/**
 * Whether zeros stand in place of picture data, which most decoders show as if they were a picture. By the usual
 * tables, zeros stand for detail everywhere, which no picture has. By other tables they stand for no detail at all;
 * then nothing can be told, and the answer is no.
 */
export function lacksPictureData(jpeg: Buffer): boolean {
  let isSequential = false;
  let meaningOfZeros = 0;
  let start = 0;
  for (const { marker, offset, length } of segments(bytesOf(jpeg), 2)) {
    if (marker === 0xc0 || marker === 0xc1) isSequential = true;
    if (marker === 0xc4)
      meaningOfZeros = firstSymbolOf(jpeg.subarray(offset, offset + length)) ?? meaningOfZeros;
    start = offset + length;
  }
  if (!isSequential || meaningOfZeros === 0) return false;
  const end = jpeg.indexOf(END_OF_IMAGE, start);
  const data = jpeg.subarray(start, end < 0 ? undefined : end);
  return range(0, data.length - EMPTY_BYTES, EMPTY_BYTES).some((at) =>
    data.subarray(at, at + EMPTY_BYTES).every((byte) => byte === 0),
  );
}

const BRIGHTNESS_DETAIL = 0x10;

/** What the code of zeros means in the table for the detail of brightness. Each table has 16 counts before its symbols. */
function firstSymbolOf(tables: Buffer): number | undefined {
  for (let table = 0; table < tables.length; table += 17 + sum([...tables.subarray(table + 1, table + 17)]))
    if (tables[table] === BRIGHTNESS_DETAIL) return tables[table + 17];
  return undefined;
}

/** The further pictures of a file, such as a preview that the camera put behind the main picture. */
export function listedPictures(bytes: Bytes, pictureList: ByteRange): ByteRange[] {
  const directory = firstDirectory(bytes, pictureList.offset);
  const value = directory && findValue(directory, 0xb002);
  const entries = value && bytes.at(value.offset, value.length);
  if (!directory || !entries) return [];
  const { isLittleEndian } = directory.tiff;
  const pictures: ByteRange[] = [];
  for (let entry = 0; entry + 16 <= entries.length; entry += 16) {
    const length = isLittleEndian ? entries.readUInt32LE(entry + 4) : entries.readUInt32BE(entry + 4);
    const offset = isLittleEndian ? entries.readUInt32LE(entry + 8) : entries.readUInt32BE(entry + 8);
    // The main picture has the offset 0.
    if (offset !== 0) pictures.push({ offset: pictureList.offset + offset, length });
  }
  return pictures;
}

/** The segments up to the picture data. */
function* segments(bytes: Bytes, start: number): Generator<ByteRange & { marker: number }> {
  let offset = start;
  for (let count = 0; count < MAX_SEGMENTS; count++) {
    const header = bytes.at(offset, 4);
    if (header?.[0] !== 0xff) return;
    const marker = header.readUInt8(1);
    if (marker === 0xff) {
      // A fill byte.
      offset += 1;
      continue;
    }
    const length = header.readUInt16BE(2);
    if (marker === 0xda || marker === 0xd9 || length < 2) return;
    yield { marker, offset: offset + 4, length: length - 2 };
    offset += 2 + length;
  }
}

/** What follows the heading; null when the segment has another. */
function below(bytes: Bytes, { offset, length }: ByteRange, heading: string): ByteRange | null {
  if (length < heading.length || bytes.at(offset, heading.length)?.toString('latin1') !== heading)
    return null;
  return { offset: offset + heading.length, length: length - heading.length };
}

/** C0 to CF, without the tables C4 and CC and the extension C8. */
const isFrameHeader = (marker: number) =>
  marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc;
