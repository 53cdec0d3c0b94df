/** From the measurements of a lens to its terms for one shot, in the way that the database was made for. */
import { minBy, sortBy, sum, uniqBy } from 'es-toolkit';
import type { Calibration, DistortionFormula, Measurement, TcaFormula } from './database.ts';
import type { Shot } from './messages.ts';

export interface Correction<Formula> {
  formula: Formula;
  terms: number[];
  /** The sensor that the terms were measured on. */
  sensor: Pick<Calibration, 'aspectRatio' | 'center'>;
  /** The shot's diagonal, in diagonals of that sensor. */
  coverage: number;
}

export interface LensModel {
  distortion: Correction<DistortionFormula> | null;
  tca: Correction<TcaFormula> | null;
  vignetting: Correction<'pa'> | null;
}

type Terms<Formula> = Pick<Correction<Formula>, 'formula' | 'terms'>;

/** How fast the weight of a vignetting measurement falls with its distance from the shot. */
const WEIGHT_POWER = 3.5;
const SAME_SETTING = 1e-4;
const MAX_SETTING_DISTANCE = 1;

/**
 * Each correction comes from the smallest sensor that it was measured on. The sensor of an unknown camera is taken to
 * be the largest that the lens was measured on.
 */
export function lensModelFor(
  calibrations: Calibration[],
  shot: Shot,
  cameraCropFactor: number | null,
): LensModel {
  const smallestFirst = sortBy(calibrations, [({ cropFactor }) => -cropFactor]);
  const cropFactor = cameraCropFactor ?? smallestFirst.at(-1)?.cropFactor ?? 1;
  const usable = smallestFirst.filter((each) => cameraCropFactor !== null || each.cropFactor === cropFactor);

  function firstCorrection<Formula>(termsOf: (calibration: Calibration) => Terms<Formula> | null) {
    for (const sensor of usable) {
      const terms = termsOf(sensor);
      if (terms) return { ...terms, sensor, coverage: sensor.cropFactor / cropFactor };
    }
    return null;
  }

  return {
    distortion: firstCorrection(({ distortion }) => atFocalLength(distortion, shot.focalLength, 0)),
    tca: firstCorrection(({ tca }) => atFocalLength(tca, shot.focalLength, 2)),
    vignetting: firstCorrection((calibration) => vignettingAt(calibration, shot)),
  };
}

/**
 * A cubic Hermite spline through the two measurements on each side; outside them, the nearest. Terms shrink about as
 * the focal length grows, so their product with it is interpolated, except for the first `plainTerms`, which are factors
 * near 1.
 */
function atFocalLength<Formula>(
  all: Measurement<Formula>[],
  focalLength: number,
  plainTerms: number,
): Terms<Formula> | null {
  const alike = all.filter(({ formula }) => formula === all[0]?.formula);
  const measurements = sortBy(
    uniqBy(alike, (each) => each.focalLength),
    ['focalLength'],
  );
  const [before, low] = [-2, -1].map((index) =>
    measurements.filter((each) => each.focalLength <= focalLength).at(index),
  );
  const [high, after] = measurements.filter((each) => each.focalLength > focalLength);
  if (!low || !high) return low ?? high ?? null;

  const share = (focalLength - low.focalLength) / (high.focalLength - low.focalLength);
  const terms = low.terms.map((_, index) => {
    const scaleAt = (length: number) => (index < plainTerms ? 1 : length);
    const value = (each: Measurement<Formula>) => (each.terms[index] ?? 0) * scaleAt(each.focalLength);
    const [from, to] = [value(low), value(high)];
    const startSlope = before ? (to - value(before)) / 2 : to - from;
    const endSlope = after ? (value(after) - from) / 2 : to - from;
    return hermite(from, startSlope, to, endSlope, share) / scaleAt(focalLength);
  });
  return { formula: low.formula, terms };
}

function hermite(from: number, startSlope: number, to: number, endSlope: number, t: number): number {
  return (
    (2 * t ** 3 - 3 * t ** 2 + 1) * from +
    (t ** 3 - 2 * t ** 2 + t) * startSlope +
    (3 * t ** 2 - 2 * t ** 3) * to +
    (t ** 3 - t ** 2) * endSlope
  );
}

/** Inverse distance weighting over focal length, aperture and distance, each scaled to about 0..1. */
function vignettingAt({ vignetting, focalRange: [min, max] }: Calibration, shot: Shot): Terms<'pa'> | null {
  const neighbours = vignetting.map(({ terms, focalLength, aperture, distance }) => ({
    terms,
    remoteness: Math.hypot(
      (focalLength - shot.focalLength) / (max - min || 1),
      4 / aperture - 4 / shot.aperture,
      0.1 / distance - 0.1 / shot.distance,
    ),
  }));
  const nearest = minBy(neighbours, ({ remoteness }) => remoteness);
  if (!nearest || nearest.remoteness > MAX_SETTING_DISTANCE) return null;
  if (nearest.remoteness < SAME_SETTING) return { formula: 'pa', terms: nearest.terms };

  const weightedSum = (pick: (terms: number[]) => number) =>
    sum(neighbours.map(({ terms, remoteness }) => pick(terms) / remoteness ** WEIGHT_POWER));
  const total = weightedSum(() => 1);
  return {
    formula: 'pa',
    terms: nearest.terms.map((_, index) => weightedSum((terms) => terms[index] ?? 0) / total),
  };
}
