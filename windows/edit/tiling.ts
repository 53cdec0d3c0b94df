/** How pictures that are too large for one texture, or for one step of work, are cut up. */
import { range } from 'es-toolkit';
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';

/** Keeps the seams out of filtered samples, down to the mipmap level that shows a picture at a 64th of its size. */
const TILE_OVERLAP = 128;
/** As floats these are 32 MB, and drawing them holds the window only briefly. */
const STRIP_PIXELS = 2 ** 21;

/** Tiles of one size on a grid. The last of a row or column is moved back so that it ends with the picture. */
export interface TileLayout {
  size: [width: number, height: number];
  step: [across: number, down: number];
  count: [columns: number, rows: number];
  /** In the picture's pixels, row by row. */
  tiles: Rectangle[];
}

export function tileLayoutOf({ width, height }: Size, maxSize: number): TileLayout {
  const across = tilesAlong(width, maxSize);
  const down = tilesAlong(height, maxSize);
  return {
    size: [across.size, down.size],
    step: [across.step, down.step],
    count: [across.starts.length, down.starts.length],
    tiles: down.starts.flatMap((y) => across.starts.map((x) => ({ x, y, w: across.size, h: down.size }))),
  };
}

/** Drivers refuse a texture of more than 1 GB, though they take several. So an image's tiles are dealt out to these. */
const IMAGE_TEXTURES = 4;
export const tilesPerTexture = ({ tiles }: TileLayout) => Math.ceil(tiles.length / IMAGE_TEXTURES);

function tilesAlong(length: number, maxSize: number) {
  if (length <= maxSize) return { size: length, step: length, starts: [0] };
  const count = Math.ceil((length - TILE_OVERLAP) / (maxSize - TILE_OVERLAP));
  const step = Math.ceil((length - TILE_OVERLAP) / count);
  const size = step + TILE_OVERLAP;
  return { size, step, starts: range(count).map((index) => Math.min(index * step, length - size)) };
}

/** The size of the strips in which a picture is uploaded, drawn and read back. */
export function stripSizeOf(picture: Size, maxSize = Number.POSITIVE_INFINITY): Size {
  const width = Math.min(picture.width, maxSize);
  return { width, height: Math.min(picture.height, maxSize, Math.ceil(STRIP_PIXELS / width)) };
}

/** Strips at the right and at the bottom may be smaller. */
export function stripsOf(picture: Size, { width, height }: Size): Rectangle[] {
  return range(0, picture.height, height).flatMap((y) =>
    range(0, picture.width, width).map((x) => ({
      x,
      y,
      w: Math.min(width, picture.width - x),
      h: Math.min(height, picture.height - y),
    })),
  );
}

/** Lets the window take input and paint between strips. Unlike a timer, this isn't slowed in a hidden window. */
export async function pauseBetweenStrips(signal?: AbortSignal): Promise<void> {
  await scheduler.postTask(() => {});
  signal?.throwIfAborted();
}
