import type { Rectangle } from '../base/rectangle.ts';
import type { SampleLayout } from './tiffSamples.ts';

/** What a directory of a TIFF structure says about its picture. */
export interface TiffPicture extends Omit<SampleLayout, 'isLittleEndian'> {
  /** By TIFF's numbers. */
  compression: number;
  photometric: number;
  /** Whether each piece holds one channel only. */
  isInPlanes: boolean;
  hasTiles: boolean;
  pieces: TiffPiece[];
}

/** A strip or a tile. Tiles may reach beyond the picture. */
export interface TiffPiece extends Rectangle {
  /** Where its data are in the file. */
  offset: number;
  length: number;
  /** The first of its channels. */
  channel: number;
}

export const COMPRESSION = { none: 1, deflate: [8, 32946], jpegXl: 52546 };

const FLOAT = 3;
const IN_PLANES = 2;

/** Takes a reader that answers nothing for a missing tag. */
export function tiffPictureOf(numbersOf: (tag: number) => number[]): TiffPicture {
  const number = (tag: number, otherwise: number) => numbersOf(tag)[0] ?? otherwise;
  const picture = {
    width: number(256, 0),
    height: number(257, 0),
    bits: number(258, 1),
    compression: number(259, COMPRESSION.none),
    photometric: number(262, 0),
    channels: number(277, 1),
    isInPlanes: number(284, 1) === IN_PLANES,
    predictor: number(317, 1),
    hasTiles: numbersOf(324).length > 0,
    isFloat: number(339, 1) === FLOAT,
  };
  return { ...picture, pieces: piecesOf(picture, numbersOf) };
}

function piecesOf(
  { width, height, hasTiles }: Omit<TiffPicture, 'pieces'>,
  numbersOf: (tag: number) => number[],
): TiffPiece[] {
  const [w = width] = hasTiles ? numbersOf(322) : [];
  const [h = height] = numbersOf(hasTiles ? 323 : 278);
  const across = Math.ceil(width / w);
  const perPlane = across * Math.ceil(height / h);
  const lengths = numbersOf(hasTiles ? 325 : 279);
  return numbersOf(hasTiles ? 324 : 273).map((offset, index) => {
    const x = (index % across) * w;
    const y = Math.floor((index % perPlane) / across) * h;
    const channel = Math.floor(index / perPlane);
    return {
      offset,
      length: lengths[index] ?? 0,
      channel,
      x,
      y,
      w,
      h: hasTiles ? h : Math.min(h, height - y),
    };
  });
}
