// TIFFs that sharp can't read, or would show in wrong colours.
import { readFile } from 'node:fs/promises';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { promisify } from 'node:util';
import { inflate, type ZlibOptions } from 'node:zlib';
import {
  COMPRESSION,
  type TiffPicture,
  type TiffPiece,
  tiffPictureOf,
} from '../../common/decoding/tiffPicture.ts';
import { rowBytesOf, samplesOf } from '../../common/decoding/tiffSamples.ts';
import {
  type Bytes,
  bytesOf,
  containerOf,
  firstDirectory,
  inspectFile,
  numbersOf,
} from '../containers/index.ts';

const inflated = promisify<Buffer, ZlibOptions, Buffer>(inflate);

/** How a TIFF says what its samples mean. */
const [WHITE_IS_ZERO, BLACK_IS_ZERO, RGB, LAB] = [0, 1, 2, 8];
const CHANNELS: Partial<Record<number, number>> = { [WHITE_IS_ZERO]: 1, [BLACK_IS_ZERO]: 1, [RGB]: 3 };
/** sharp makes a white picture of some TIFFs that are compressed in this way. */
const OLD_JPEG = 6;
const READABLE_BITS = [1, 2, 4, 8, 16, 32, 64];
/** Holds the directory of almost every file. */
const HEAD_BYTES = 16_384;

type Kind = 'plain' | '8-bit Lab' | 'long integers' | 'to unpack';

/** Null when the picture is no TIFF. */
export async function tiffKindOf(image: Buffer | string): Promise<Kind | null> {
  const page =
    typeof image === 'string' ? await inspectFile(image, pageIn, HEAD_BYTES) : pageIn(bytesOf(image));
  if (!page) return null;
  const { photometric, bits, isFloat, isInPlanes, hasTiles, compression } = page;
  if (photometric === LAB && bits === 8) return '8-bit Lab';
  if (bits === 32 && !isFloat) return 'long integers';
  const isReadable = READABLE_BITS.includes(bits) && !(isInPlanes && hasTiles) && compression !== OLD_JPEG;
  return isReadable ? 'plain' : 'to unpack';
}

interface TiffPage extends TiffPicture {
  isLittleEndian: boolean;
}

function pageIn(bytes: Bytes): TiffPage | null {
  const page = containerOf(bytes) === 'tiff' ? firstDirectory(bytes, 0) : null;
  return (
    page && { ...tiffPictureOf((tag) => numbersOf(page, tag)), isLittleEndian: page.tiff.isLittleEndian }
  );
}

interface UnpackedTiff {
  width: number;
  height: number;
  channels: 1 | 3;
  samples: Uint8Array;
}

/** The first page in 8 bits. Throws when it is of a still rarer kind. */
export async function unpackTiff(image: Buffer | string): Promise<UnpackedTiff> {
  const file = typeof image === 'string' ? await readFile(image) : image;
  const page = pageIn(bytesOf(file));
  if (!page || !isUnpackable(page)) throw new Error('This kind of TIFF is not supported');
  const { width, height, channels } = page;
  const samples = new Uint8Array(width * height * channels);
  for (const piece of page.pieces) {
    const values = await valuesOf(file, page, piece);
    // A step aside for whatever else waits: the picture may be large.
    await nextTurn();
    const stored = page.isInPlanes ? 1 : channels;
    for (let y = 0; y < Math.min(piece.h, height - piece.y); y++) {
      for (let x = 0; x < Math.min(piece.w, width - piece.x) * stored; x++) {
        const column = piece.x + Math.floor(x / stored);
        const target = ((piece.y + y) * width + column) * channels + piece.channel + (x % stored);
        samples[target] = values[y * piece.w * stored + x] ?? 0;
      }
    }
  }
  return { width, height, channels, samples };
}

const isUnpackable = (page: TiffPage): page is TiffPage & { channels: 1 | 3 } =>
  page.channels === CHANNELS[page.photometric] &&
  !page.isFloat &&
  (page.compression === COMPRESSION.none || COMPRESSION.deflate.includes(page.compression));

/** In 8 bits, with 0 for black. */
async function valuesOf(
  file: Buffer,
  page: TiffPage,
  { offset, length, w, h }: TiffPiece,
): Promise<Uint8Array> {
  const layout = { ...page, width: w, height: h, channels: page.isInPlanes ? 1 : page.channels };
  const data = file.subarray(offset, offset + length);
  const maxOutputLength = rowBytesOf(layout) * h;
  const bytes = page.compression === COMPRESSION.none ? data : await inflated(data, { maxOutputLength });
  const highest = 2 ** Math.min(page.bits, 16) - 1;
  const isInverted = page.photometric === WHITE_IS_ZERO;
  return Uint8Array.from(samplesOf(bytes, layout), (value) =>
    Math.round((255 * (isInverted ? highest - value : value)) / highest),
  );
}
