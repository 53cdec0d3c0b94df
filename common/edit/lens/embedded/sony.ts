import { clampGain } from '../profile.ts';
import {
  clampDistortionScale,
  hasMeaningfulCurve,
  isFiniteNumberArray,
  type RadialCurve,
  type RadialModel,
  sampleRadialCurve,
} from './radialModel.ts';
import type { EmbeddedLensCorrectionMetadata } from './status.ts';

const DISTORTION_UNITY = 2 ** 14;
const FRINGE_UNITY = 2 ** 21;
const VIGNETTE_UNITY = 2 ** 13;
const MAX_KNOTS = 16;

/** Evenly spaced knots whose value is 0 where nothing changes. The colour list holds red, then blue. */
export function parseSonyLensCorrectionModel(metadata: EmbeddedLensCorrectionMetadata): RadialModel {
  const distortion = evenlySpaced(metadata.embeddedDistortionCoefficients);
  const vignette = evenlySpaced(metadata.embeddedVignetteCoefficients);
  const tca = metadata.embeddedTcaCoefficients;
  const colours = isFiniteNumberArray(tca) && tca.length % 2 === 0 ? tca : [];
  const red = evenlySpaced(colours.slice(0, colours.length / 2));
  const blue = evenlySpaced(colours.slice(colours.length / 2));

  const scale = (curve: RadialCurve, radius: number, unity: number) =>
    clampDistortionScale(1 + sampleRadialCurve(curve, radius, 0) / unity);
  const falloff = (radius: number) =>
    2 ** (0.5 - 2 ** (sampleRadialCurve(vignette, radius, 0) / VIGNETTE_UNITY - 1));

  return {
    sourceRadius: hasMeaningfulCurve(distortion, 0)
      ? (radius) => radius * scale(distortion, radius, DISTORTION_UNITY)
      : null,
    fringes: hasMeaningfulCurve([...red, ...blue], 0)
      ? (radius) => [scale(red, radius, FRINGE_UNITY), scale(blue, radius, FRINGE_UNITY)]
      : null,
    gain: hasMeaningfulCurve(vignette, 0) ? (radius) => clampGain(1 / falloff(radius)) : null,
  };
}

/** The last knot lies half a step beyond the corner. */
function evenlySpaced(values: readonly number[] | null | undefined): RadialCurve {
  if (!isFiniteNumberArray(values) || values.length < 2 || values.length > MAX_KNOTS) return [];
  return values.map((value, index) => ({ radius: (index + 0.5) / (values.length - 1), value }));
}
