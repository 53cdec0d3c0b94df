import { clamp, maxBy, range } from 'es-toolkit';
import { lumaOf } from '../color/luma.ts';

/** The longer side of the copy that is searched. It must keep the picture's proportions, or every angle is distorted. */
export const HORIZON_SIZE = 256;

const MAX_LEAN_DEGREES = 20;
/** The gradient of an edge of ten grey levels, once it is blurred. */
const MIN_GRADIENT = 25;

/**
 * The angles of nearly level edges. Where edges at several angles are equally strong, the first of these angles wins.
 */
const LEVEL_ANGLES = [...range(0, MAX_LEAN_DEGREES + 1), ...range(-MAX_LEAN_DEGREES, 0)];
const UPRIGHT_ANGLES = range(90 - MAX_LEAN_DEGREES, 90 + MAX_LEAN_DEGREES + 1);

/** The straightening, in whole degrees, that levels the strongest nearly level or upright edges; 0 when there are none. */
export function horizonAngleOf(rgba: ArrayLike<number>, width: number, height: number): number {
  const weights = edgeWeightsByAngle(rgba, width, height);
  const angle = maxBy([...LEVEL_ANGLES, ...UPRIGHT_ANGLES], (each) => weights.at(each) ?? 0) ?? 0;
  return angle > MAX_LEAN_DEGREES ? angle - 90 : angle;
}

/** The sum of the Sobel gradients of the edges that run at each whole angle, from 0 (level) to 179, clockwise. */
function edgeWeightsByAngle(rgba: ArrayLike<number>, width: number, height: number): Float64Array {
  const grey = Float64Array.from({ length: width * height }, (_, pixel) =>
    lumaOf(rgba[4 * pixel] ?? 0, rgba[4 * pixel + 1] ?? 0, rgba[4 * pixel + 2] ?? 0),
  );
  const soft = blurred(blurred(grey, width, height), width, height);
  const at = (x: number, y: number) => soft[y * width + x] ?? 0;
  const column = (x: number, y: number) => at(x, y - 1) + 2 * at(x, y) + at(x, y + 1);
  const row = (x: number, y: number) => at(x - 1, y) + 2 * at(x, y) + at(x + 1, y);

  const weights = new Float64Array(180);
  for (let y = 1; y < height - 1; y++)
    for (let x = 1; x < width - 1; x++) {
      const across = column(x + 1, y) - column(x - 1, y);
      const down = row(x, y + 1) - row(x, y - 1);
      const gradient = Math.sqrt(across * across + down * down);
      if (gradient < MIN_GRADIENT) continue;
      const angle = Math.round((Math.atan2(-across, down) * 180) / Math.PI + 180) % 180;
      weights[angle] = (weights[angle] ?? 0) + gradient;
    }
  return weights;
}

/** Softens all edges. Across one as sharp as a pixel, Sobel's gradient tells an angle that is a fifth too flat. */
function blurred(grey: Float64Array, width: number, height: number): Float64Array {
  const at = (x: number, y: number) => grey[clamp(y, 0, height - 1) * width + clamp(x, 0, width - 1)] ?? 0;
  const row = (x: number, y: number) => at(x - 1, y) + 2 * at(x, y) + at(x + 1, y);
  return grey.map((_, pixel) => {
    const [x, y] = [pixel % width, Math.floor(pixel / width)];
    return (row(x, y - 1) + 2 * row(x, y) + row(x, y + 1)) / 16;
  });
}
