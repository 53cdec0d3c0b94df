/*
 * Carries painted coverage over to a picture of another size. Each painted box, widened by a
 * pixel, is mapped into the rectangle `to`, and every pixel there is then looked up backwards in
 * the old mask, so enlarging leaves no gaps. The work grows with the painted boxes, not with the
 * whole picture.
 */
import { clamp, isEqual } from 'es-toolkit';
import { mixNumber } from '../../../common/base/numbers.ts';
import type { Size } from '../../../common/base/size.ts';
import { expandClampBbox, type PixelRect } from '../../../common/edit/pixelRect.ts';
import type { Area } from '../repair/pixels.ts';
import {
  coverageIn,
  EMPTY_MASK,
  paintedBoxesOf,
  type RegionMask,
  withCoverage,
} from '../repair/regionMask.ts';

/** For another picture, such as the decode after its embedded JPEG, which fills the rectangle `to` there. */
export function stretchMask(mask: RegionMask, { width, height }: Size, to: PixelRect): RegionMask {
  const from = { x: 0, y: 0, w: width, h: height };
  if (isEqual(from, to)) return mask;
  // Paint fades out over the pixel next to it.
  const reached = paintedBoxesOf(mask).map((box) => scaled(expandClampBbox(box, 1, width, height), from, to));
  return withCoverage(
    EMPTY_MASK,
    reached.map((rect) => stretchedArea(mask, rect, from, to)),
  );
}

/** Grown to whole pixels. */
function scaled({ x, y, w, h }: PixelRect, from: PixelRect, to: PixelRect): PixelRect {
  const acrossTo = (place: number) => to.x + ((place - from.x) * to.w) / from.w;
  const downTo = (place: number) => to.y + ((place - from.y) * to.h) / from.h;
  // Both edges round outwards: at 2.5 times the size, x 3 with w 2 spans 7.5 to 12.5 and becomes 7
  // to 13.
  const [left, top] = [Math.floor(acrossTo(x)), Math.floor(downTo(y))];
  return { x: left, y: top, w: Math.ceil(acrossTo(x + w)) - left, h: Math.ceil(downTo(y + h)) - top };
}

/** Each pixel is mixed from the four of the mask around it. */
function stretchedArea(mask: RegionMask, rect: PixelRect, from: PixelRect, to: PixelRect): Area {
  const read = expandClampBbox(scaled(rect, to, from), 1, from.w, from.h);
  const coverage = coverageIn(mask, read);
  // At a whole x both reads hit the same pixel, so the last one in a row never reaches into the
  // next row.
  const alongRow = (x: number, row: number) =>
    mixNumber(coverage[row * read.w + Math.floor(x)] ?? 0, coverage[row * read.w + Math.ceil(x)] ?? 0, x % 1);
  const bytes = new Uint8Array(rect.w * rect.h).map((_, pixel) => {
    // Maps pixel centres: at double size from 0, pixel 5 has its centre at 5.5, which is 2.75 in
    // the mask. Less 0.5, that is a quarter of the way from pixel 2 to pixel 3.
    const across = ((rect.x + (pixel % rect.w) + 0.5 - to.x) * from.w) / to.w;
    const down = ((rect.y + Math.floor(pixel / rect.w) + 0.5 - to.y) * from.h) / to.h;
    const x = clamp(across - 0.5 - read.x, 0, read.w - 1);
    const y = clamp(down - 0.5 - read.y, 0, read.h - 1);
    return Math.round(mixNumber(alongRow(x, Math.floor(y)), alongRow(x, Math.ceil(y)), y % 1));
  });
  return { rect, bytes };
}
