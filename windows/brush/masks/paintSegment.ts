/*
 * Brushes one straight piece of a stroke into a region's coverage, or out of it. The segment's
 * bounds pick the mask tiles to look at, those too far from the line are dropped, and the rest are
 * cut to the picture. Their pixels then move towards full or no coverage by their distance from
 * the line, and a new mask takes the result.
 */
import { clampUnit } from '../../../common/base/numbers.ts';
import type { Size } from '../../../common/base/size.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import { intersectionOf, type PixelRect, squaresUnder } from '../../../common/edit/pixelRect.ts';
import type { Area } from '../repair/pixels.ts';
import { coverageIn, MASK_TILE_SIDE, type RegionMask, withCoverage } from '../repair/regionMask.ts';

/** A straight piece of a stroke with round ends, in source pixels. A dab begins and ends in one point. */
export interface BrushSegment {
  readonly from: Point;
  readonly to: Point;
  readonly radius: number;
  readonly isErasing: boolean;
}

/** Touches only the tiles along the segment, however long it is. */
export function paintSegment(mask: RegionMask, segment: BrushSegment, { width, height }: Size): RegionMask {
  const source = { x: 0, y: 0, w: width, h: height };
  // A tile's corner lies about 45 pixels from its centre, so a margin of a whole side, 64, drops
  // no tile that the soft edge touches.
  const isReached = ({ x, y, w, h }: PixelRect) =>
    distanceFrom(segment, x + w / 2, y + h / 2) < segment.radius + MASK_TILE_SIDE;
  const areas = [...squaresUnder(boundsOf(segment), MASK_TILE_SIDE)]
    .filter(isReached)
    .flatMap((square) => intersectionOf(square, source) ?? [])
    .map((rect) => paintedArea(mask, rect, segment));
  return withCoverage(mask, areas);
}

function boundsOf({ from, to, radius }: BrushSegment): PixelRect {
  const reach = radius + 1;
  return {
    x: Math.min(from.x, to.x) - reach,
    y: Math.min(from.y, to.y) - reach,
    w: Math.abs(to.x - from.x) + 2 * reach,
    h: Math.abs(to.y - from.y) + 2 * reach,
  };
}

/** The edge is soft over one pixel. */
function paintedArea(mask: RegionMask, rect: PixelRect, segment: BrushSegment): Area {
  // This is a fresh copy, so writing into it leaves the tiles that masks share alone.
  const bytes = coverageIn(mask, rect);
  const goal = segment.isErasing ? 0 : 255;
  for (let y = 0, pixel = 0; y < rect.h; y++)
    for (let x = 0; x < rect.w; x++, pixel++) {
      const before = bytes[pixel] ?? 0;
      if (before === goal) continue;
      // Soft edges add up: with radius 10, a pixel 10 away from the line goes from 0 to 128, and a
      // second pass takes it to 192.
      const share = clampUnit(
        segment.radius + 0.5 - distanceFrom(segment, rect.x + x + 0.5, rect.y + y + 0.5),
      );
      bytes[pixel] = Math.round(before + (goal - before) * share);
    }
  return { rect, bytes };
}

function distanceFrom({ from, to }: BrushSegment, x: number, y: number): number {
  const runX = to.x - from.x;
  const runY = to.y - from.y;
  // A dab has no length, so the divisor becomes 1 and `along` 0, where 0 / 0 would give NaN.
  const along = clampUnit(((x - from.x) * runX + (y - from.y) * runY) / (runX * runX + runY * runY || 1));
  return Math.sqrt((x - from.x - along * runX) ** 2 + (y - from.y - along * runY) ** 2);
}
