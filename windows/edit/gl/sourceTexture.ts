import { intersectionOf, type PixelRect, type RepairPatch } from '../../../common/edit/pixelRect.ts';
import type { TileLayout } from '../tiling.ts';

/** The GPU's memory for a 16-bit source. It can be filled again with any source of the same size. */
export interface Raw16Storage {
  texture: WebGLTexture;
  hasAlpha: boolean;
  layout: TileLayout;
}

/** A source on the GPU. Repairs are mixed into it, so that they cost neither a second picture nor a fetch. */
export interface SourceTexture extends Disposable {
  layout: TileLayout;
  /** Only of a 16-bit source. Whoever keeps the storage must not dispose of the texture. */
  storage?: Raw16Storage;
  /** An image's mipmaps are made when a smoothed draw first needs them. */
  bind(isSmoothed: boolean): void;
  /** Takes back the patches that `repair` was given before, and lays those over the source that are new. */
  repair(gone: readonly RepairPatch[], added: readonly RepairPatch[]): void;
}

/** What a rectangle of the source has in common with a tile. */
interface TilePiece {
  layer: number;
  /** Its place within the tile. */
  inTile: PixelRect;
  /** The number of its first pixel among the rectangle's. */
  firstPixel: number;
}

export function piecesInTiles(rect: PixelRect, { tiles }: TileLayout): TilePiece[] {
  return tiles.flatMap((tile, layer) => {
    const shared = intersectionOf(rect, tile);
    if (!shared) return [];
    const inTile = { ...shared, x: shared.x - tile.x, y: shared.y - tile.y };
    return [{ layer, inTile, firstPixel: (shared.y - rect.y) * rect.w + shared.x - rect.x }];
  });
}

/** Writes a rectangle of the source into every tile of the bound texture array that holds some of it. */
export function writeToTiles(
  gl: WebGL2RenderingContext,
  layout: TileLayout,
  rect: PixelRect,
  samples: Uint8Array | Uint16Array,
): void {
  const channels = samples.length / (rect.w * rect.h);
  const integerFormat = channels === 3 ? gl.RGB_INTEGER : gl.RGBA_INTEGER;
  const [format, type] =
    samples instanceof Uint16Array ? [integerFormat, gl.UNSIGNED_SHORT] : [gl.RGBA, gl.UNSIGNED_BYTE];
  gl.pixelStorei(gl.UNPACK_ROW_LENGTH, rect.w);
  for (const { layer, inTile, firstPixel } of piecesInTiles(rect, layout)) {
    const { x, y, w, h } = inTile;
    gl.texSubImage3D(
      gl.TEXTURE_2D_ARRAY,
      0,
      x,
      y,
      layer,
      w,
      h,
      1,
      format,
      type,
      samples,
      firstPixel * channels,
    );
  }
  gl.pixelStorei(gl.UNPACK_ROW_LENGTH, 0);
}

/** Calls `mix` for each colour sample that the patch covers, with the repair's value and weight, both 0 to 1. */
export function forEachRepairedSample(
  { rgba }: RepairPatch,
  channels: number,
  mix: (index: number, repaired: number, weight: number) => void,
): void {
  for (let pixel = 0; pixel < rgba.length / 4; pixel++) {
    const weight = (rgba[pixel * 4 + 3] ?? 0) / 255;
    for (let channel = 0; weight > 0 && channel < 3; channel++) {
      mix(pixel * channels + channel, (rgba[pixel * 4 + channel] ?? 0) / 255, weight);
    }
  }
}
