import { clamp } from 'es-toolkit';
import { isFiniteNumberArray, type RadialModel } from './radialModel.ts';
import type { EmbeddedLensCorrectionMetadata } from './status.ts';

const NEWTON_STEPS = 8;
const PRECISION = 1e-6;
const MAX_RADIUS = 2;

/** The camera states the corrected radius of a source radius r: scale · (r + a r³ + b r⁵ + c r⁷). Leica's do too. */
export function parsePanasonicDistortionModel(metadata: EmbeddedLensCorrectionMetadata): RadialModel | null {
  const numbers = metadata.embeddedDistortionCoefficients?.slice(0, 4);
  if (!isFiniteNumberArray(numbers)) return null;
  const [a = 0, b = 0, c = 0, scale = 0] = numbers;
  if (scale <= 0) return null;

  /** The map needs the inverse, which Newton's method finds. */
  function solvePanasonicDistortedRadius(corrected: number): number {
    let r = clamp(corrected / scale, 0, MAX_RADIUS);
    for (let step = 0; step < NEWTON_STEPS; step++) {
      const miss = scale * (r + a * r ** 3 + b * r ** 5 + c * r ** 7) - corrected;
      const slope = scale * (1 + 3 * a * r ** 2 + 5 * b * r ** 4 + 7 * c * r ** 6);
      if (!Number.isFinite(miss) || !Number.isFinite(slope) || Math.abs(slope) < PRECISION) break;
      const next = clamp(r - miss / slope, 0, MAX_RADIUS);
      if (Math.abs(next - r) < PRECISION) return next;
      r = next;
    }
    return r;
  }

  return { sourceRadius: solvePanasonicDistortedRadius, fringes: null, gain: null };
}
