import { clamp } from 'es-toolkit';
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

/** For a picture of another size, such as the decode after its embedded JPEG. */
export function stretchMask(mask: RegionMask, from: Size, to: Size): RegionMask {
  if (from.width === to.width && from.height === to.height) return mask;
  // Paint fades out over the pixel next to it.
  const reached = paintedBoxesOf(mask).map((box) =>
    scaled(expandClampBbox(box, 1, from.width, from.height), from, to),
  );
  return withCoverage(
    EMPTY_MASK,
    reached.map((rect) => stretchedArea(mask, rect, from, to)),
  );
}

/** Grown to whole pixels. */
function scaled({ x, y, w, h }: PixelRect, from: Size, to: Size): PixelRect {
  const [left, right] = [
    Math.floor((x * to.width) / from.width),
    Math.ceil(((x + w) * to.width) / from.width),
  ];
  const [top, bottom] = [
    Math.floor((y * to.height) / from.height),
    Math.ceil(((y + h) * to.height) / from.height),
  ];
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** Each pixel is mixed from the four of the mask around it. */
function stretchedArea(mask: RegionMask, rect: PixelRect, from: Size, to: Size): Area {
  const read = expandClampBbox(scaled(rect, to, from), 1, from.width, from.height);
  const coverage = coverageIn(mask, read);
  const alongRow = (x: number, row: number) =>
    mixNumber(coverage[row * read.w + Math.floor(x)] ?? 0, coverage[row * read.w + Math.ceil(x)] ?? 0, x % 1);
  const bytes = new Uint8Array(rect.w * rect.h).map((_, pixel) => {
    const across = ((rect.x + (pixel % rect.w) + 0.5) * from.width) / to.width;
    const down = ((rect.y + Math.floor(pixel / rect.w) + 0.5) * from.height) / to.height;
    const x = clamp(across - 0.5 - read.x, 0, read.w - 1);
    const y = clamp(down - 0.5 - read.y, 0, read.h - 1);
    return Math.round(mixNumber(alongRow(x, Math.floor(y)), alongRow(x, Math.ceil(y)), y % 1));
  });
  return { rect, bytes };
}
