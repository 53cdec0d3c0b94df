import { once } from 'es-toolkit';
import type { Size } from '../../../common/base/size.ts';
import { linearToSrgb } from '../../../common/color/transferFunctions.ts';
import type { PixelRect } from '../../../common/edit/pixelRect.ts';
import { readImage } from '../../platform/index.ts';

/** What a repair needs to know of a 16-bit render source. */
interface Raw16Pixels extends Size {
  /** Red, green and blue, 16 bits each, little-endian. */
  pixelData: Uint8Array;
  isHLG?: boolean;
  raw16LinearInput?: boolean;
}

export type RepairSource = Raw16Pixels | HTMLImageElement | ImageBitmap;

/** A source as a repair sees it. Only the parts that are asked for are ever converted. */
export interface BasePixels extends Size {
  /** 8-bit sRGB with alpha 0, in a new buffer. */
  read(rect: PixelRect): Uint8Array;
}

export const isRaw16 = (source: RepairSource): source is Raw16Pixels => 'pixelData' in source;

/** Throws for a source without pixels, or with another number of them than its size says. */
export function basePixelsOf(source: RepairSource): BasePixels {
  const { width, height } =
    'naturalWidth' in source ? { width: source.naturalWidth, height: source.naturalHeight } : source;
  if (!(width > 0 && height > 0)) throw new RangeError(`The source has no pixels: ${width}x${height}`);
  if (!isRaw16(source))
    return {
      width,
      height,
      read: (rect) => withoutAlpha(readImage(source, { width, height }, rect)),
    };

  if (source.pixelData.length !== width * height * 6)
    throw new RangeError(`source.length=${source.pixelData.length}, expected=${width * height * 6}`);
  return { width, height, read: (rect) => readRaw16(source, rect) };
}

function withoutAlpha(rgba: Uint8Array): Uint8Array {
  for (let alpha = 3; alpha < rgba.length; alpha += 4) rgba[alpha] = 0;
  return rgba;
}

const tableOf = (encode: (sample: number) => number) =>
  once(() => new Uint8Array(65536).map((_, sample) => Math.round(255 * encode(sample / 65535))));
const direct16To8Lut = tableOf((sample) => sample);
const linear16ToSrgb8Lut = tableOf(linearToSrgb);

function readRaw16({ pixelData, width, raw16LinearInput }: Raw16Pixels, rect: PixelRect): Uint8Array {
  const table = raw16LinearInput ? linear16ToSrgb8Lut() : direct16To8Lut();
  const samples = new DataView(pixelData.buffer, pixelData.byteOffset, pixelData.byteLength);
  const rgba = new Uint8Array(rect.w * rect.h * 4);
  for (let y = 0, to = 0; y < rect.h; y++)
    for (let x = 0, from = ((rect.y + y) * width + rect.x) * 6; x < rect.w; x++, from += 6, to += 4)
      for (let channel = 0; channel < 3; channel++)
        rgba[to + channel] = table[samples.getUint16(from + channel * 2, true)] ?? 0;
  return rgba;
}
