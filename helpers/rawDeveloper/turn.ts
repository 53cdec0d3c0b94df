import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';

// The bits of LibRaw's `flip`, carried out in this order.
const MIRRORS_COLUMNS = 1;
const MIRRORS_ROWS = 2;
const TRANSPOSES = 4;

/** Turning twice gives the first size again, so this leads both ways. */
export function turnedSize({ width, height }: Size, flip: number): Size {
  return flip & TRANSPOSES ? { width: height, height: width } : { width, height };
}

/** Where a part of the sensor lies in the upright picture. */
export function turnedPart({ x, y, w, h }: Rectangle, sensor: Size, flip: number): Rectangle {
  const left = flip & MIRRORS_COLUMNS ? sensor.width - x - w : x;
  const top = flip & MIRRORS_ROWS ? sensor.height - y - h : y;
  return flip & TRANSPOSES ? { x: top, y: left, w: h, h: w } : { x: left, y: top, w, h };
}
