/*
 * Turns two lists of coefficients into radial functions, one for the source radius and one for the
 * gain. The gain is taken at the corrected radius, not at the source radius.
 */
import { clampGain } from '../profile.ts';
import { isFiniteNumberArray, type RadialModel } from './radialModel.ts';
import type { EmbeddedLensCorrectionMetadata } from './status.ts';

/** Three coefficients each for distortion and vignetting. */
export function parseNikonLensCorrectionModel(metadata: EmbeddedLensCorrectionMetadata): RadialModel {
  const scale = polynomialOf(metadata.embeddedDistortionCoefficients);
  const gain = polynomialOf(metadata.embeddedVignetteCoefficients);
  return {
    sourceRadius: scale && ((radius) => radius * scale(radius)),
    fringes: null,
    gain: gain && ((_sourceRadius, radius) => clampGain(gain(radius))),
  };
}

/** 1 + k1 r² + k2 r⁴ + k3 r⁶ */
function polynomialOf(list: number[] | null | undefined): ((radius: number) => number) | null {
  const coefficients = list?.slice(0, 3);
  if (!isFiniteNumberArray(coefficients) || coefficients.length < 3) return null;
  // Coefficients this close to zero would give practically 1 everywhere, so null marks the
  // correction as absent.
  if (coefficients.every((coefficient) => Math.abs(coefficient) <= 1e-9)) return null;
  const [k1 = 0, k2 = 0, k3 = 0] = coefficients;
  return (radius) => {
    // Beyond radius 1 the value at 1 is held.
    const squared = Math.min(radius ** 2, 1);
    return 1 + k1 * squared + k2 * squared ** 2 + k3 * squared ** 3;
  };
}
