import { LruCache } from '../../../common/base/lruCache.ts';
import type { Size } from '../../../common/base/size.ts';
import { type PixelRect, squaresUnder } from '../../../common/edit/pixelRect.ts';
import { readImage } from '../../platform/index.ts';
import { type Area, emptyArea } from './pixels.ts';
import { EMPTY_MASK, MASK_TILE_SIDE, type RegionMask, withCoverage } from './regionMask.ts';

/** How every PNG begins, in base64. The browser would decode a JPEG too, as a mask that covers everything. */
const PNG_SIGNATURE = 'iVBORw0KGg';
const CACHE_BYTES = 32_000_000;

/** Each save renders its previews with the same masks again, and a mask is as large as the picture to decode. */
const decoded = new LruCache<{ mask: RegionMask; bytes: number }>(
  () => CACHE_BYTES,
  ({ bytes }) => bytes,
);

/** A stored mask, stretched to the source's size. Rejects when it is no readable PNG. */
export async function decodeMask(maskPng: string, size: Size): Promise<RegionMask> {
  const key = `${size.width}x${size.height} ${maskPng}`;
  const known = decoded.get(key);
  if (known) return known.mask;

  if (!maskPng.startsWith(PNG_SIGNATURE)) throw new Error('The mask is no PNG');
  const image = await createImageBitmap(new Blob([Uint8Array.fromBase64(maskPng)], { type: 'image/png' }));
  try {
    const mask = await maskOf(image, size);
    decoded.set(key, { mask, bytes: key.length + mask.size * MASK_TILE_SIDE ** 2 });
    return mask;
  } finally {
    image.close();
  }
}

/** Reads a row of tiles at a time, and lets the window draw in between. */
async function maskOf(image: ImageBitmap, size: Size): Promise<RegionMask> {
  const areas: Area[] = [];
  for (let y = 0; y < size.height; y += MASK_TILE_SIDE) {
    const strip = { x: 0, y, w: size.width, h: Math.min(MASK_TILE_SIDE, size.height - y) };
    areas.push(...paintedAreasOf(readImage(image, size, strip), strip));
    await scheduler.yield();
  }
  return withCoverage(EMPTY_MASK, areas);
}

/** The alpha of those tiles of a strip that hold paint. */
function paintedAreasOf(rgba: Uint8Array, strip: PixelRect): Area[] {
  const pixels = new Uint32Array(rgba.buffer);
  const squares = [...squaresUnder(strip, MASK_TILE_SIDE)];
  const areas = new Map<PixelRect, Area>();
  for (let pixel = 0; pixel < pixels.length; pixel++) {
    if (pixels[pixel] === 0) continue;
    const x = pixel % strip.w;
    const square = squares[Math.floor(x / MASK_TILE_SIDE)];
    if (!square) continue;
    const area = areas.get(square) ?? emptyArea(square, 1);
    areas.set(square, area);
    area.bytes[Math.floor(pixel / strip.w) * MASK_TILE_SIDE + x - square.x] = rgba[pixel * 4 + 3] ?? 0;
  }
  return [...areas.values()];
}
