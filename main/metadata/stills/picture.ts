import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  allDirectories,
  type Bytes,
  containerOf,
  type Directory,
  type Exif,
  findValue,
  type HeifPicture,
  jpegParts,
  numberOf,
  numbersOf,
  pngParts,
  rafParts,
  readHeif,
} from '../../containers/index.ts';

interface Picture {
  /** As stored, before any turn. */
  width: number;
  height: number;
  /** Per channel; empty when the file doesn't state it. */
  bits: number[];
  heif?: HeifPicture;
}

/** Longer than that of any panorama: the header is damaged. */
const MAX_EDGE = 1_000_000;

/** What the container says about the full-size picture, never about a preview. */
export function readPicture(bytes: Bytes, exif: Exif | null): FileMetadata | null {
  const picture = findPicture(bytes, exif) ?? sizeInExif(exif);
  if (!picture || ![picture.width, picture.height].every((edge) => edge > 0 && edge <= MAX_EDGE)) return null;
  const { width, height, bits, heif } = picture;
  const megapixels = Math.round((width * height) / 1_000_000);
  return {
    resolution: `${width}x${height}`,
    megapixels: megapixels > 0 ? `${megapixels} MP` : null,
    bitsPerSample: bits.join(', ') || null,
    ...(heif && describeHeif(heif)),
  };
}

function findPicture(bytes: Bytes, exif: Exif | null): Picture | null {
  switch (containerOf(bytes)) {
    case 'jpeg': {
      const frame = jpegParts(bytes)?.frame;
      return frame ? { ...frame, bits: [frame.bits] } : null;
    }
    case 'png': {
      const png = pngParts(bytes);
      return png && { ...png, bits: [png.bits] };
    }
    case 'raf': {
      const { size, sensor } = rafParts(bytes);
      return size && { ...size, bits: sensor ? numbersOf(sensor, RAF_BITS) : [] };
    }
    case 'boxes': {
      const heif = readHeif(bytes);
      // What Canon's RAW files say about bits is meant for their previews.
      return heif ? { ...heif, bits: heif.bitDepths, heif } : exif && { ...sizeIn(exif.image), bits: [] };
    }
    case 'tiff':
      return findInTiff(bytes);
    case null:
      return null;
  }
}

const RAF_BITS = 0xf003;
const KIND = 254;
/** The picture itself, and what a program has made of it to take its place. */
const SHOWN_KINDS = [0, 16];
const WIDTH = 256;
const HEIGHT = 257;
const BITS = 258;
const DNG_VERSION = 0xc612;
const DNG_CROP = 0xc620;
const PHOTO_WIDTH = 0xa002;
const PHOTO_HEIGHT = 0xa003;

/** Panasonic's own tags, which number the rows and columns that are shown. */
const BORDERS = { top: 4, left: 5, bottom: 6, right: 7, bits: 10 };

function findInTiff(bytes: Bytes): Picture | null {
  // The directories of a CR2 describe only its previews.
  if (bytes.at(8, 2)?.toString('latin1') === 'CR') return null;
  const directories = [...allDirectories(bytes)].filter((directory) => directory !== null);
  const [first] = directories;
  if (first && findValue(first, BORDERS.right)) return ofPanasonic(first);

  const isDng = first && findValue(first, DNG_VERSION);
  const pictures = directories
    .filter((directory) => SHOWN_KINDS.includes(numberOf(directory, KIND) ?? 0))
    .map((directory) => ({ ...sizeIn(directory), directory }))
    .sort((a, b) => b.width * b.height - a.width * a.height);
  const [largest] = pictures;
  if (!largest?.width) return null;
  const [width = largest.width, height = largest.height] = isDng
    ? numbersOf(largest.directory, DNG_CROP)
    : [];
  return { width, height, bits: numbersOf(largest.directory, BITS, 16) };
}

function ofPanasonic(image: Directory): Picture {
  const border = (tag: number) => numberOf(image, tag) ?? 0;
  return {
    width: border(BORDERS.right) - border(BORDERS.left),
    height: border(BORDERS.bottom) - border(BORDERS.top),
    bits: numbersOf(image, BORDERS.bits, 1),
  };
}

const sizeIn = (directory: Directory) => ({
  width: numberOf(directory, WIDTH) ?? 0,
  height: numberOf(directory, HEIGHT) ?? 0,
});

function sizeInExif(exif: Exif | null): Picture | null {
  const photo = exif?.photo;
  if (!photo) return null;
  return { width: numberOf(photo, PHOTO_WIDTH) ?? 0, height: numberOf(photo, PHOTO_HEIGHT) ?? 0, bits: [] };
}

/** By their numbers in the HEVC standard. */
const HEVC_PROFILES = ['', 'Main', 'Main 10', 'Main Still Picture', 'Format Range Extensions'];
const CHROMA = ['4:0:0', '4:2:0', '4:2:2', '4:4:4'];

/** By their numbers in ITU-T H.273. */
const PRIMARIES: Record<number, string> = { 1: 'BT.709', 9: 'BT.2020', 12: 'Display P3' };
const TRANSFERS: Record<number, string> = {
  1: 'BT.709',
  13: 'sRGB',
  16: 'PQ (SMPTE ST 2084)',
  18: 'HLG (ARIB STD-B67)',
};

const describeHeif = ({ coding, colour }: HeifPicture): FileMetadata => ({
  hevcProfile: (coding && HEVC_PROFILES[coding.profile]) || null,
  chromaSubsampling: (coding && CHROMA[coding.chroma]) || null,
  bitDepthLuma: coding && String(coding.lumaBits),
  bitDepthChroma: coding && String(coding.chromaBits),
  colorPrimaries: (colour && PRIMARIES[colour.primaries]) ?? null,
  colorTransfer: (colour && TRANSFERS[colour.transfer]) ?? null,
});
