import type { Size } from '../../common/base/size.ts';
import type { RawCameraMatch } from '../../common/edit/cameraMatch.ts';

/** A 16-bit decode, already upright. */
export interface Raw16RenderSource extends Size {
  /** The same for every engine, despite its name. */
  kind: 'nikon-raw16';
  /** Red, green and blue as little-endian 16-bit samples, top row first. */
  pixelData: Uint8Array;
  isHLG: boolean;
  /** Whether the samples are linear light rather than sRGB. */
  raw16LinearInput?: boolean;
  /** Already scaled by the amount that the user chose. */
  cameraMatch?: RawCameraMatch | null;
}

/** A loaded 8-bit image, already upright. It must carry no EXIF orientation, which the browser would apply. */
export type RenderImage = HTMLImageElement | ImageBitmap;

export type RenderSource = RenderImage | Raw16RenderSource;

export const isRaw16 = (source: RenderSource): source is Raw16RenderSource => 'pixelData' in source;

export function getSourceSize(source: RenderSource): Size {
  return 'naturalWidth' in source
    ? { width: source.naturalWidth, height: source.naturalHeight }
    : { width: source.width, height: source.height };
}

/** What the shader must be told about a source. */
export interface SourceFacts extends Size {
  encoding: 'srgb8' | 'srgb16' | 'linear16' | 'hlg16';
  cameraMatch: RawCameraMatch | null;
}

export function factsOf(source: RenderSource): SourceFacts {
  const size = getSourceSize(source);
  if (!isRaw16(source)) return { ...size, encoding: 'srgb8', cameraMatch: null };
  const encoding = source.isHLG ? 'hlg16' : source.raw16LinearInput ? 'linear16' : 'srgb16';
  return { ...size, encoding, cameraMatch: source.cameraMatch ?? null };
}
