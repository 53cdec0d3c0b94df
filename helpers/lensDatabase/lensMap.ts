/** The formulas are those of https://lensfun.github.io/manual/latest/group__Lens.html */
import { buildLensMaps, CORRECTED_FLAG, clampGain } from '../../common/edit/lens/profile.ts';
import type { DistortionFormula, TcaFormula } from './database.ts';
import type { Correction, LensModel } from './interpolate.ts';

/** In pixels from the middle of the image. */
type Point = readonly [right: number, down: number];

/** A factor, for a radius in halves of the measured sensor's short side. */
type Polynomial = (terms: number[], radius: number) => number;

const DISTORTION: Record<DistortionFormula, Polynomial> = {
  ptlens: ([a = 0, b = 0, c = 0], r) => a * r ** 3 + b * r ** 2 + c * r + 1 - a - b - c,
  poly3: ([k1 = 0], r) => 1 - k1 + k1 * r ** 2,
  poly5: ([k1 = 0, k2 = 0], r) => 1 + k1 * r ** 2 + k2 * r ** 4,
};

const TCA: Record<TcaFormula, { red: Polynomial; blue: Polynomial }> = {
  linear: { red: ([red = 1]) => red, blue: ([, blue = 1]) => blue },
  poly3: {
    red: ([v = 1, , c = 0, , b = 0], r) => b * r ** 2 + c * r + v,
    blue: ([, v = 1, , c = 0, , b = 0], r) => b * r ** 2 + c * r + v,
  },
};

/**
 * A node holds the source positions for its place in the corrected image, but the gain for its place in the source:
 * that is where the renderer looks it up. A fisheye stays a fisheye.
 */
export function buildLensMap(
  { distortion, tca, vignetting }: LensModel,
  width: number,
  height: number,
  gridSize: number,
) {
  const halfDiagonal = Math.max(Math.hypot(width - 1, height - 1) / 2, 1);

  /** A point as seen from the lens's axis. Its radius is 1 in the corner of the measured sensor. */
  function fromAxis([right, down]: Point, { sensor, coverage }: Correction<string>) {
    const sensorHalfDiagonal = halfDiagonal / coverage;
    const halfShortSide = sensorHalfDiagonal / Math.hypot(sensor.aspectRatio, 1);
    const x = right - sensor.center.x * halfShortSide;
    const y = down - sensor.center.y * halfShortSide;
    return { x, y, radius: Math.hypot(x, y) / sensorHalfDiagonal };
  }

  function moved(point: Point, correction: Correction<string>, polynomial: Polynomial): Point {
    const { x, y, radius } = fromAxis(point, correction);
    const growth = polynomial(correction.terms, radius * Math.hypot(correction.sensor.aspectRatio, 1)) - 1;
    return [point[0] + x * growth, point[1] + y * growth];
  }

  function gainAt(point: Point): number {
    if (!vignetting) return 1;
    const [k1 = 0, k2 = 0, k3 = 0] = vignetting.terms;
    const { radius } = fromAxis(point, vignetting);
    const brightness = 1 + k1 * radius ** 2 + k2 * radius ** 4 + k3 * radius ** 6;
    // In the black corners of a small image circle the polynomial can fall below zero.
    return clampGain(1 / Math.max(brightness, Number.EPSILON));
  }

  const inFractions = ([right, down]: Point) => [0.5 + right / width, 0.5 + down / height] as const;

  return buildLensMaps(gridSize, (u, v) => {
    const node: Point = [(u - 0.5) * width, (v - 0.5) * height];
    const green = distortion ? moved(node, distortion, DISTORTION[distortion.formula]) : node;
    const red = tca ? moved(green, tca, TCA[tca.formula].red) : green;
    const blue = tca ? moved(green, tca, TCA[tca.formula].blue) : green;
    return {
      mapA: [...inFractions(red), ...inFractions(green)],
      mapB: [...inFractions(blue), gainAt(node), CORRECTED_FLAG],
    };
  });
}
