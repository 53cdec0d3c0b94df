import { boxAt, boxesIn, ownBoxAt } from './boxes.ts';
import { type ByteRange, type Bytes, bytesOf, wholeOf } from './bytes.ts';
import { readHeif } from './heif.ts';
import { jpegParts } from './jpeg.ts';
import { type MakerNote, noteOfConverted, readMakerNote } from './makerNote.ts';
import { pngMetadata } from './png.ts';
import { type Directory, directoryOf, findValue, firstDirectory, textOf } from './tiff.ts';

/** The directories of a file's Exif data, whatever the container. */
export interface Exif {
  /** Make, model, orientation: IFD0. */
  image: Directory;
  /** Exposure and capture time. */
  photo: Directory | null;
  /** GPS. */
  position: Directory | null;
  makerNote: MakerNote | null;
}

const MAKE = 0x010f;
const PHOTO = 0x8769;
const POSITION = 0x8825;
const MAKER_NOTE = 0x927c;
const PRIVATE_DATA = 0xc634;
/** A whole JPEG in an RW2, with fuller Exif data than the file around it. */
export const PANASONIC_JPEG = 0x002e;

/** What Canon's own box in "moov" is named. */
export const CANON_BOX = '85c0b687820f11e08111f4ce462b6a48';

export function findExif(bytes: Bytes): Exif | null {
  switch (containerOf(bytes)) {
    case 'tiff':
      return exifOfTiff(bytes);
    case 'raf':
      return exifAt(bytes, jpegParts(bytes, jpegOfRaf(bytes)?.offset)?.exif);
    case 'jpeg':
      return exifAt(bytes, jpegParts(bytes)?.exif);
    case 'png':
      return exifOfPng(bytes);
    case 'boxes':
      return exifOfCanon(bytes) ?? exifAt(bytes, readHeif(bytes)?.exif);
    case null:
      return null;
  }
}

export type Container = 'tiff' | 'raf' | 'jpeg' | 'png' | 'boxes';

/** Detected from the first bytes, since extensions are unreliable. */
export function containerOf(bytes: Bytes): Container | null {
  const start = bytes.at(0, 12)?.toString('latin1') ?? '';
  if (start.startsWith('\xff\xd8\xff')) return 'jpeg';
  if (start.startsWith('\x89PNG')) return 'png';
  if (start.startsWith('FUJIFILMCCD')) return 'raf';
  if (/^(II|MM)/.test(start)) return 'tiff';
  // Old clips begin without a box that names their kind.
  return /^(ftyp|moov|mdat|wide|free|skip|pnot)/.test(start.slice(4)) ? 'boxes' : null;
}

/** The JPEG of a RAF, which carries the Exif data of the file too. */
export function jpegOfRaf(bytes: Bytes): ByteRange | null {
  const pointer = bytes.at(84, 8);
  return pointer && { offset: pointer.readUInt32BE(0), length: pointer.readUInt32BE(4) };
}

/** A PNG may hold its Exif data packed, so their offsets count within the unpacked bytes. */
function exifOfPng(bytes: Bytes): Exif | null {
  const data = pngMetadata(bytes, 'exif');
  return data && exifAt(bytesOf(data), { offset: 0, length: data.length });
}

function exifOfTiff(bytes: Bytes): Exif | null {
  const image = firstDirectory(bytes, 0);
  const jpeg = image && findValue(image, PANASONIC_JPEG);
  return (jpeg && exifAt(bytes, jpegParts(bytes, jpeg.offset)?.exif)) ?? (image && exifFrom(image));
}

/** The Exif data whose TIFF header stands at the start of the range. */
export function exifAt(bytes: Bytes, tiff: ByteRange | null | undefined): Exif | null {
  const image = tiff ? firstDirectory(bytes, tiff.offset) : null;
  return image && exifFrom(image);
}

function exifFrom(image: Directory): Exif {
  const photo = directoryOf(image, PHOTO);
  return { image, photo, position: directoryOf(image, POSITION), makerNote: findMakerNote(image, photo) };
}

function findMakerNote(image: Directory, photo: Directory | null): MakerNote | null {
  const make = textOf(image, MAKE) ?? '';
  const note = photo && findValue(photo, MAKER_NOTE);
  if (note) return readMakerNote(photo.tiff, note, make);

  const block = findValue(image, PRIVATE_DATA);
  const kept = block && noteOfConverted(image.tiff.bytes, block);
  return kept && readMakerNote({ ...image.tiff, base: kept.base }, kept.note, make);
}

/** Canon's RAW stills and clips keep each directory as a TIFF structure in a box of its own. */
function exifOfCanon(bytes: Bytes): Exif | null {
  const movie = boxAt(bytes, wholeOf(bytes), 'moov');
  const canon = movie && ownBoxAt(bytes, movie, CANON_BOX);
  if (!canon) return null;
  const parts = new Map([...boxesIn(bytes, canon)].map((box) => [box.type, box]));
  const directoryIn = (type: string) => {
    const part = parts.get(type);
    return part ? firstDirectory(bytes, part.offset) : null;
  };
  const image = directoryIn('CMT1');
  const note = parts.get('CMT3');
  return (
    image && {
      image,
      photo: directoryIn('CMT2'),
      position: directoryIn('CMT4'),
      makerNote: note
        ? { maker: 'canon', offset: note.offset, length: note.length, directory: directoryIn('CMT3') }
        : null,
    }
  );
}
