import { clampGain } from '../profile.ts';
import {
  areStrictlyIncreasing,
  clampDistortionScale,
  curveOf,
  hasMeaningfulCurve,
  isFiniteNumberArray,
  type RadialCurve,
  type RadialModel,
  sampleRadialCurve,
} from './radialModel.ts';
import type { EmbeddedLensCorrectionMetadata } from './status.ts';

/** The stored numbers that stand for radius 1, scale 1 and gain 1. */
const CANON_RADIAL_COORDINATE_SCALE = 4095;
const CANON_DISTORTION_UNITY = 16384;
const CANON_VIGNETTE_UNITY = 8191;
const MAX_KNOT = 8192;

/** Null unless both curves are sound. Colour fringes are not corrected. */
export function parseCanonLensCorrectionModel(metadata: EmbeddedLensCorrectionMetadata): RadialModel | null {
  const distortion = parseCanonCountedCurve(
    metadata.embeddedDistortionCoefficients,
    (value) => value / CANON_DISTORTION_UNITY,
  );
  const vignette = parseCanonCountedCurve(
    metadata.embeddedVignetteCoefficients,
    (value) => CANON_VIGNETTE_UNITY / value,
  );
  if (!distortion || !vignette) return null;
  return {
    sourceRadius: hasMeaningfulCurve(distortion, 1, 1 / CANON_DISTORTION_UNITY)
      ? (radius) => radius * clampDistortionScale(valueAt(distortion, radius))
      : null,
    fringes: null,
    gain: hasMeaningfulCurve(vignette, 1, 1 / CANON_VIGNETTE_UNITY)
      ? (radius) => clampGain(valueAt(vignette, radius))
      : null,
  };
}

/** A curve may end before radius 1. Its last knot then stands for the corner of the image. */
const valueAt = (curve: RadialCurve, radius: number) =>
  sampleRadialCurve(curve, radius * Math.min(curve.at(-1)?.radius ?? 1, 1), 1);

/** A count, that many knots, and as many values. */
function parseCanonCountedCurve(
  list: readonly number[] | null | undefined,
  decode: (value: number) => number,
): RadialCurve | null {
  if (!isFiniteNumberArray(list)) return null;
  const [count = 0] = list;
  if (!Number.isInteger(count) || count < 4 || count > 32 || list.length !== 1 + 2 * count) return null;
  const knots = list.slice(1, 1 + count);
  const values = list.slice(1 + count);
  const areKnotsSound = knots[0] === 0 && areStrictlyIncreasing(knots) && Math.max(...knots) <= MAX_KNOT;
  if (!areKnotsSound || values.some((value) => value <= 0)) return null;
  const radii = knots.map((knot) => knot / CANON_RADIAL_COORDINATE_SCALE);
  return curveOf(radii, values.map(decode));
}
