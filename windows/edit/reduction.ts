/** Makes a picture smaller while it arrives in strips, with a Lanczos filter of three lobes (Duchon 1979). */
import { range, sum } from 'es-toolkit';
import type { Size } from '../../common/base/size.ts';
import type { PixelRect } from '../../common/edit/pixelRect.ts';

/** Takes a rectangle of a picture as RGBA, top row first. The samples may be overwritten afterwards. */
export type StripTaker = (strip: PixelRect, rgba: Uint8Array | Float32Array) => void;

const LOBES = 3;
const OPAQUE = 255;

/** The pixels along one axis that make one pixel of the result. Their weights add up to 1. */
interface Taps {
  first: number;
  end: number;
  weights: Float32Array;
}

/**
 * The strips must come row by row, from the left. Each row of the result goes to `take` as soon as it is complete, on
 * the scale of the samples, which it may overshoot at edges. Alpha is not kept.
 */
export function reduceStrips(from: Size, to: Size, take: StripTaker): StripTaker {
  const columns = tapsAlong(from.width, to.width);
  const rows = tapsAlong(from.height, to.height);
  const wide = new Float32Array(from.width * 4);
  const narrow = new Float32Array(to.width * 4);
  /** The rows of the result that have begun, from `nextRow` on. */
  const sums: Float32Array[] = [];
  let nextRow = 0;

  const addToRows = (y: number) => {
    for (let open = 0; ; open++) {
      const taps = rows[nextRow + open];
      if (!taps || taps.first > y) return;
      const row = sums[open] ?? new Float32Array(narrow.length);
      sums[open] = row;
      if (y < taps.end) addWeighted(narrow, taps.weights[y - taps.first] ?? 0, row);
    }
  };
  const handOverRows = (arrivedRows: number) => {
    while ((rows[nextRow]?.end ?? Number.POSITIVE_INFINITY) <= arrivedRows) {
      const row = sums.shift() ?? narrow;
      for (let alpha = 3; alpha < row.length; alpha += 4) row[alpha] = OPAQUE;
      take({ x: 0, y: nextRow++, w: to.width, h: 1 }, row);
    }
  };

  return ({ x, y, w, h }, rgba) => {
    for (let row = 0; row < h; row++) {
      wide.set(rgba.subarray(row * w * 4, (row + 1) * w * 4), x * 4);
      reduceRow(wide, x, x + w, columns, narrow);
      addToRows(y + row);
      if (x + w === from.width) handOverRows(y + row + 1);
    }
  };
}

function tapsAlong(from: number, to: number): Taps[] {
  const factor = from / to;
  return range(to).map((index) => {
    const centre = (index + 0.5) * factor;
    const first = Math.max(0, Math.round(centre - LOBES * factor));
    const end = Math.min(from, Math.round(centre + LOBES * factor));
    const weights = range(first, end).map((pixel) => lanczos((pixel + 0.5 - centre) / factor));
    const total = sum(weights);
    return { first, end, weights: Float32Array.from(weights, (weight) => weight / total) };
  });
}

const sinc = (x: number) => (x === 0 ? 1 : Math.sin(Math.PI * x) / (Math.PI * x));
const lanczos = (x: number) => sinc(x) * sinc(x / LOBES);

/** Only the pixels from `left` up to `right` count: the strips beside this one add their own shares. */
function reduceRow(
  wide: Float32Array,
  left: number,
  right: number,
  columns: Taps[],
  narrow: Float32Array,
): void {
  let to = 0;
  for (const { first, end, weights } of columns) {
    let red = 0;
    let green = 0;
    let blue = 0;
    const stop = Math.min(end, right);
    for (let pixel = Math.max(first, left); pixel < stop; pixel++) {
      const weight = weights[pixel - first] ?? 0;
      red += weight * (wide[4 * pixel] ?? 0);
      green += weight * (wide[4 * pixel + 1] ?? 0);
      blue += weight * (wide[4 * pixel + 2] ?? 0);
    }
    narrow[to] = red;
    narrow[to + 1] = green;
    narrow[to + 2] = blue;
    to += 4;
  }
}

function addWeighted(row: Float32Array, weight: number, sums: Float32Array): void {
  for (let index = 0; index < row.length; index++)
    sums[index] = (sums[index] ?? 0) + weight * (row[index] ?? 0);
}
