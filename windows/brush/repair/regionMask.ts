import {
  coveredBounds,
  intersectionOf,
  type PixelRect,
  squaresUnder,
} from '../../../common/edit/pixelRect.ts';
import { type Area, copyArea, emptyArea } from './pixels.ts';

/** Two spots in one tile are near enough to be repaired together, so one box for each tile is enough. */
export const MASK_TILE_SIDE = 64;

interface Tile extends Area {
  painted: PixelRect;
}

/**
 * How strongly a region covers each pixel of the source, 0 to 255. Only tiles with paint take memory, so twenty spots
 * all over the frame take some hundred kilobytes. A mask is never changed: masks share their tiles.
 */
export type RegionMask = ReadonlyMap<string, Tile>;

export const EMPTY_MASK: RegionMask = new Map();

const keyOf = ({ x, y }: PixelRect) => `${x},${y}`;

/** The mask with other coverage, a byte for each pixel, in some areas of the source. */
export function withCoverage(mask: RegionMask, areas: Iterable<Area>): RegionMask {
  const tiles = new Map(mask);
  for (const area of areas)
    for (const square of squaresUnder(area.rect, MASK_TILE_SIDE)) {
      const tile = { rect: square, bytes: coverageIn(tiles, square) };
      copyArea(area, tile, 1);
      const box = coveredBounds(tile.bytes, MASK_TILE_SIDE);
      if (box)
        tiles.set(keyOf(square), { ...tile, painted: { ...box, x: square.x + box.x, y: square.y + box.y } });
      else tiles.delete(keyOf(square));
    }
  return tiles;
}

/** Makes a mask pixel by pixel. */
export function maskCollector() {
  const areas = new Map<string, Area>();
  let last: Area | undefined;
  return {
    cover(x: number, y: number, coverage: number): void {
      const [left, top] = [x - (x % MASK_TILE_SIDE), y - (y % MASK_TILE_SIDE)];
      if (last?.rect.x !== left || last.rect.y !== top) {
        const square = { x: left, y: top, w: MASK_TILE_SIDE, h: MASK_TILE_SIDE };
        last = areas.get(keyOf(square)) ?? emptyArea(square, 1);
        areas.set(keyOf(square), last);
      }
      last.bytes[(y - top) * MASK_TILE_SIDE + x - left] = coverage;
    },
    toMask: () => withCoverage(EMPTY_MASK, areas.values()),
  };
}

/** A byte for each pixel of `rect`. */
export function coverageIn(mask: RegionMask, rect: PixelRect): Uint8Array {
  const area = emptyArea(rect, 1);
  for (const square of squaresUnder(rect, MASK_TILE_SIDE)) {
    const tile = mask.get(keyOf(square));
    if (tile) copyArea(tile, area, 1);
  }
  return area.bytes;
}

/** Small boxes that together hold all paint, and fit it tightly. */
export const paintedBoxesOf = (mask: RegionMask): PixelRect[] =>
  [...mask.values()].map(({ painted }) => painted);

/** The masks laid over each other, as red with their coverage for alpha. */
export function maskRgbaIn(masks: readonly RegionMask[], rect: PixelRect): Uint8Array {
  const rgba = new Uint8Array(rect.w * rect.h * 4);
  for (const mask of masks) {
    if (!paintedBoxesOf(mask).some((box) => intersectionOf(box, rect))) continue;
    const coverage = coverageIn(mask, rect);
    for (let pixel = 0; pixel < coverage.length; pixel++) {
      const above = coverage[pixel] ?? 0;
      if (above === 0) continue;
      rgba[pixel * 4] = 255;
      rgba[pixel * 4 + 3] = Math.round(above + ((rgba[pixel * 4 + 3] ?? 0) * (255 - above)) / 255);
    }
  }
  return rgba;
}
