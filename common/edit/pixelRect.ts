import type { Rectangle } from '../base/rectangle.ts';

/** A rectangle in whole pixels, counted from the top left. */
export type PixelRect = Rectangle;

const between = (left: number, top: number, right: number, bottom: number): PixelRect => ({
  x: left,
  y: top,
  w: right - left,
  h: bottom - top,
});

const hasArea = ({ w, h }: PixelRect) => w > 0 && h > 0;

/** Null when the two have no pixel in common. */
export function intersectionOf(a: PixelRect, b: PixelRect): PixelRect | null {
  const shared = between(
    Math.max(a.x, b.x),
    Math.max(a.y, b.y),
    Math.min(a.x + a.w, b.x + b.w),
    Math.min(a.y + a.h, b.y + b.h),
  );
  return hasArea(shared) ? shared : null;
}

/** The smallest rectangle around both. */
export const unionOf = (a: PixelRect, b: PixelRect): PixelRect =>
  between(
    Math.min(a.x, b.x),
    Math.min(a.y, b.y),
    Math.max(a.x + a.w, b.x + b.w),
    Math.max(a.y + a.h, b.y + b.h),
  );

/** What remains of `rect` without `hole`, in up to four pieces. */
export function piecesAround(rect: PixelRect, hole: PixelRect): PixelRect[] {
  const cut = intersectionOf(rect, hole);
  if (!cut) return [rect];
  return [
    between(rect.x, rect.y, rect.x + rect.w, cut.y),
    between(rect.x, cut.y, cut.x, cut.y + cut.h),
    between(cut.x + cut.w, cut.y, rect.x + rect.w, cut.y + cut.h),
    between(rect.x, cut.y + cut.h, rect.x + rect.w, rect.y + rect.h),
  ].filter(hasArea);
}

/** The box grown on every side, as far as the picture reaches. */
export const expandClampBbox = (box: PixelRect, padding: number, width: number, height: number): PixelRect =>
  between(
    Math.max(0, box.x - padding),
    Math.max(0, box.y - padding),
    Math.min(width, box.x + box.w + padding),
    Math.min(height, box.y + box.h + padding),
  );

/** The squares of a grid from the origin that `rect` reaches into, row by row. */
export function* squaresUnder(rect: PixelRect, side: number): Generator<PixelRect> {
  for (let y = Math.floor(rect.y / side) * side; y < rect.y + rect.h; y += side)
    for (let x = Math.floor(rect.x / side) * side; x < rect.x + rect.w; x += side)
      yield { x, y, w: side, h: side };
}

const touch = (a: PixelRect, b: PixelRect) =>
  a.x <= b.x + b.w && b.x <= a.x + a.w && a.y <= b.y + b.h && b.y <= a.y + a.h;

/** Joins rectangles that overlap or touch, until none do. A joined one takes the place of the first. */
export function mergeBrushRepairPixelRects(rects: readonly PixelRect[]): PixelRect[] {
  const merged: PixelRect[] = [];
  for (let rect of rects.filter(hasArea)) {
    let place = merged.length;
    for (let index = 0; index < merged.length; index++) {
      const other = merged[index];
      if (!other || !touch(other, rect)) continue;
      rect = unionOf(other, rect);
      merged.splice(index, 1);
      place = Math.min(place, index);
      // The joined rectangle is larger, and may touch one that was passed before.
      index = -1;
    }
    merged.splice(place, 0, rect);
  }
  return merged;
}

/** The box around the bytes above 0, in a picture of one byte for each pixel. */
export function coveredBounds(coverage: Uint8Array, width: number): PixelRect | null {
  let [left, top, right, bottom] = [width, -1, 0, 0];
  for (let y = 0, pixel = 0; pixel < coverage.length; y++)
    for (let x = 0; x < width; x++, pixel++) {
      if (coverage[pixel] === 0) continue;
      if (top < 0) top = y;
      left = Math.min(left, x);
      right = Math.max(right, x + 1);
      bottom = y + 1;
    }
  return top < 0 ? null : between(left, top, right, bottom);
}

/**
 * Repaired pixels for a part of a source, in the source's own grid: 8-bit sRGB, rows top first. Alpha says how strongly
 * a pixel replaces the source's. The patches of one repair never overlap.
 */
export interface RepairPatch {
  rect: PixelRect;
  rgba: Uint8Array;
}
