import { boxAt, boxesIn, ownBoxAt } from './boxes.ts';
import { type ByteRange, type Bytes, wholeOf } from './bytes.ts';
import { CANON_BOX, containerOf, type Exif, findExif, jpegOfRaf, PANASONIC_JPEG } from './exif.ts';
import { jpegParts, listedPictures } from './jpeg.ts';
import type { MakerNote } from './makerNote.ts';
import { readMovie } from './movie.ts';
import {
  allDirectories,
  type Directory,
  directoryOf,
  findValue,
  nextDirectory,
  numberOf,
  numbersOf,
} from './tiff.ts';

const KIND = 254;
const SMALLER_PICTURE = 1;
const COMPRESSION = 259;
const PHOTOMETRIC = 262;
const JPEG = { offset: 513, length: 514 };
/** The tags with the offsets and lengths of a picture's strips, and of its tiles. */
export const STRIPS = { offset: 273, length: 279 };
export const TILES = { offset: 324, length: 325 };

const NIKON_PREVIEW = 0x0011;
const OLYMPUS_CAMERA_SETTINGS = 0x2020;
const OLYMPUS_PREVIEW = { offset: 0x0101, length: 0x0102 };
const PENTAX_PREVIEW = { offset: 0x0004, length: 0x0003 };

const CANON_PREVIEW_BOX = 'eaf42b5e1c984b88b9fbb7dc406e4d16';

/**
 * Where a file says that it keeps previews. Cameras leave stale and empty entries, so each needs proof. In a document,
 * further directories are other pages unless they say that they are a smaller picture.
 */
export function previewRanges(bytes: Bytes, isDocument: boolean): ByteRange[] {
  if (isDocument && containerOf(bytes) === 'tiff') {
    const [first, ...others] = [...allDirectories(bytes)].filter((directory) => directory !== null);
    return first ? [first, ...others.filter(isSmallerPicture)].flatMap(ofDirectory) : [];
  }
  const exif = findExif(bytes);
  return [...ofContainer(bytes), ...(exif ? ofExif(exif) : [])];
}

/** Whether a directory says that its picture is a smaller one of another. */
export const isSmallerPicture = (directory: Directory): boolean =>
  ((numberOf(directory, KIND) ?? 0) & SMALLER_PICTURE) !== 0;

function ofContainer(bytes: Bytes): ByteRange[] {
  switch (containerOf(bytes)) {
    case 'tiff':
      return [...allDirectories(bytes)].flatMap((directory) => (directory ? ofDirectory(directory) : []));
    case 'raf':
      return present(jpegOfRaf(bytes));
    case 'jpeg': {
      const list = jpegParts(bytes)?.pictureList;
      return list ? listedPictures(bytes, list) : [];
    }
    case 'boxes':
      return [...ofCanon(bytes), ...ofNikonClip(bytes)];
    default:
      return [];
  }
}

function ofDirectory(directory: Directory): ByteRange[] {
  return present(rangeIn(directory, JPEG), onlyPieceOf(directory), findValue(directory, PANASONIC_JPEG));
}

/** A picture stored as one strip or tile of JPEG. */
function onlyPieceOf(directory: Directory): ByteRange | null {
  const compression = numberOf(directory, COMPRESSION);
  // The high numbers are sensor data, depth maps and masks.
  const isPicture = (numberOf(directory, PHOTOMETRIC) ?? 0) < 0x8000;
  if (!isPicture || (compression !== 6 && compression !== 7)) return null;
  return rangeIn(directory, STRIPS) ?? rangeIn(directory, TILES);
}

/** What a pair of tags points at, when it is one piece. */
function rangeIn(directory: Directory, tags: { offset: number; length: number }): ByteRange | null {
  const [offset, ...more] = numbersOf(directory, tags.offset, 2);
  const length = numberOf(directory, tags.length);
  return offset && length && more.length === 0 ? { offset: directory.tiff.base + offset, length } : null;
}

/** The thumbnail behind the main directory, and what the maker note adds. */
function ofExif({ image, makerNote }: Exif): ByteRange[] {
  const thumbnail = nextDirectory(image);
  return present(thumbnail && rangeIn(thumbnail, JPEG), makerNote && ofMakerNote(makerNote));
}

function ofMakerNote({ maker, directory }: MakerNote): ByteRange | null {
  if (!directory) return null;
  if (maker === 'pentax') return rangeIn(directory, PENTAX_PREVIEW);
  if (maker === 'nikon') return rangeBelow(directory, NIKON_PREVIEW, JPEG);
  if (maker === 'olympus') return rangeBelow(directory, OLYMPUS_CAMERA_SETTINGS, OLYMPUS_PREVIEW);
  return null;
}

function rangeBelow(directory: Directory, tag: number, tags: { offset: number; length: number }) {
  const below = directoryOf(directory, tag);
  return below && rangeIn(below, tags);
}

/** Canon's RAW stills and clips hold a small and a medium preview, and a full-size one in their first track. */
function ofCanon(bytes: Bytes): ByteRange[] {
  const movie = boxAt(bytes, wholeOf(bytes), 'moov');
  const canon = movie && ownBoxAt(bytes, movie, CANON_BOX);
  if (!canon) return [];
  const previewBox = ownBoxAt(bytes, wholeOf(bytes), CANON_PREVIEW_BOX);
  const inner = previewBox && { offset: previewBox.offset + 8, length: previewBox.length - 8 };
  return present(
    readMovie(bytes)?.tracks.find(({ kind }) => kind === 'vide')?.firstSample ?? null,
    inner && canonPicture(bytes, boxAt(bytes, inner, 'PRVW'), 12),
    canonPicture(bytes, boxAt(bytes, canon, 'THMB'), 8),
  );
}

/** A short header, with the length of the JPEG at an offset that differs by box, then the JPEG. */
function canonPicture(bytes: Bytes, box: ByteRange | null, lengthAt: number): ByteRange | null {
  const length = box && bytes.at(box.offset + lengthAt, 4)?.readUInt32BE();
  return length ? { offset: box.offset + 16, length } : null;
}

function ofNikonClip(bytes: Bytes): ByteRange[] {
  const nikon = boxAt(bytes, wholeOf(bytes), 'moov', 'udta', 'NCDT');
  return nikon ? [...boxesIn(bytes, nikon)].filter(({ type }) => /^NC(VW|M1|M2|TH)$/.test(type)) : [];
}

const present = (...parts: (ByteRange | null)[]) => parts.filter((part) => part !== null);
