import { availableParallelism } from 'node:os';
import { inflateSync } from 'node:zlib';
import { range, sum } from 'es-toolkit';
import { COMPRESSION, type TiffPiece } from '../../../common/decoding/tiffPicture.ts';
import { rowBytesOf, samplesOf } from '../../../common/decoding/tiffSamples.ts';
import { decodeJpegXl } from './jpegXl.ts';
import { type PackedPicture, packedPictureOf } from './picture.ts';
import { type ToneCurves, toneCurvesOf, whiteLevelOfFloats } from './toneCurves.ts';

/** Each thread takes the decoder's memory, and few pictures have enough pieces to keep more threads busy. */
const MAX_THREADS = 4;

/** What all threads unpack the present picture into. It is used again, since the garbage collector would be late. */
let samplesMemory = new SharedArrayBuffer(0);

export async function unpack(
  file: Uint8Array,
  { active, channels, pieces }: PackedPicture,
  unpackElsewhere: (order: UnpackOrder) => Promise<number>,
): Promise<{ samples: Uint16Array; hasGaps: boolean }> {
  const count = active.w * active.h * channels;
  if (samplesMemory.byteLength < 2 * count) samplesMemory = new SharedArrayBuffer(2 * count);
  // Lost pieces are left as they are.
  const samples = new Uint16Array(samplesMemory, 0, count).fill(0);
  const step = Math.min(MAX_THREADS, availableParallelism(), pieces.length);
  const orders = range(step).map((first) => ({ file, samples, first, step }));
  const lost = sum(await Promise.all(orders.map(unpackElsewhere)));
  if (lost === pieces.length) throw new Error('The sensor data cannot be unpacked');
  return { samples, hasGaps: lost > 0 };
}

/** A thread decodes every `step`th piece, beginning with `first`, into memory that all threads share. */
export interface UnpackOrder {
  file: Uint8Array;
  /** The samples of the active area, in proportion to the light, with 65,535 for white. */
  samples: Uint16Array;
  first: number;
  step: number;
}

/** Answers how many pieces are damaged or missing, and are left black. */
export async function unpackPieces({ file, samples, first, step }: UnpackOrder): Promise<number> {
  const picture = packedPictureOf(file);
  if (!picture) return 0;
  const curves = toneCurvesOf(file, picture);
  let lost = 0;
  for (const index of range(first, picture.pieces.length, step)) {
    const piece = picture.pieces[index];
    const decoded = piece && (await decode(file, picture, piece).catch(() => null));
    if (decoded) place(decoded, picture, curves, samples);
    else lost++;
  }
  return lost;
}

interface DecodedPiece {
  piece: TiffPiece;
  /** As decoded, which may be more or less than the piece should have. */
  width: number;
  height: number;
  samples: Uint8Array | Uint16Array;
  /** From a pixel to the next. */
  stride: number;
}

async function decode(file: Uint8Array, picture: PackedPicture, piece: TiffPiece): Promise<DecodedPiece> {
  const { offset, length, w: width, h: height } = piece;
  if (length === 0 || offset + length > file.length) throw new Error('The piece is not in the file');
  const data = file.subarray(offset, offset + length);
  if (picture.compression === COMPRESSION.jpegXl) return { piece, ...(await decodeJpegXl(data)), stride: 4 };

  const { isLittleEndian } = picture.directory;
  const layout = { ...picture, isLittleEndian, width, height };
  const maxOutputLength = rowBytesOf(layout) * height;
  // A copy, since undoing a predictor changes it.
  const bytes =
    picture.compression === COMPRESSION.none ? data.slice() : inflateSync(data, { maxOutputLength });
  const samples = samplesOf(bytes, layout, whiteLevelOfFloats(picture));
  return { piece, width, height, samples, stride: picture.channels };
}

function place(decoded: DecodedPiece, picture: PackedPicture, curves: ToneCurves, to: Uint16Array): void {
  const { piece, samples, stride } = decoded;
  const { active, channels, rowFields, columnFields } = picture;
  const [height, width] = [Math.min(piece.h, decoded.height), Math.min(piece.w, decoded.width)];
  const sensorRows = interleaved(picture.height, rowFields).slice(piece.y, piece.y + height);
  const sensorColumns = interleaved(picture.width, columnFields).slice(piece.x, piece.x + width);
  const columns = placesIn(sensorColumns, active.x, active.w);
  for (const row of placesIn(sensorRows, active.y, active.h)) {
    const curvesOfRow = (row.to % curves.rows) * curves.columns;
    for (const column of columns) {
      const from = (row.from * decoded.width + column.from) * stride;
      const target = (row.to * active.w + column.to) * channels;
      const curve = (curvesOfRow + (column.to % curves.columns)) * channels;
      for (let channel = 0; channel < channels; channel++)
        to[target + channel] = curves.tables[curve + channel]?.[samples[from + channel] ?? 0] ?? 0;
    }
  }
}

/** The rows or columns of the sensor in the order in which they are stored: of two fields, the even ones come first. */
const interleaved = (count: number, fields: number) =>
  range(Math.min(fields, count)).flatMap((first) => range(first, count, fields));

/** Where the rows or columns of a piece belong in the active area, without those outside. */
const placesIn = (sensorPlaces: number[], start: number, count: number) =>
  sensorPlaces.map((place, from) => ({ from, to: place - start })).filter(({ to }) => to >= 0 && to < count);
