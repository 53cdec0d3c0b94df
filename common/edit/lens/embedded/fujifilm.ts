import { range } from 'es-toolkit';
import { isPositiveNumber } from '../../../base/numbers.ts';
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

/** The crop modes that use only the middle of the sensor, and by how much they enlarge it. */
const CROPPED_MODES = [2, 4];
const CROP_FACTOR = 1.25;
const DESTINATION_KNOTS = 16;

/** Values at radii of the source. Distortion and vignetting are in percent. */
type Knots = Record<'radii' | 'distortion' | 'vignette' | 'red' | 'blue', readonly number[]>;

export function parseFujiLensCorrectionModel(metadata: EmbeddedLensCorrectionMetadata): RadialModel | null {
  const knots = readKnots(metadata);
  const geometry = knots && buildFujiDestinationGeometryCurves(knots);
  if (!knots || !geometry) return null;
  const { distortion, red, blue } = geometry;
  const gains = knots.vignette.map((brightness) => 100 / brightness);
  const vignette = curveOf(knots.radii, gains);
  const scale = (curve: RadialCurve, radius: number) =>
    clampDistortionScale(sampleRadialCurve(curve, radius, 1));
  return {
    sourceRadius: hasMeaningfulCurve(distortion, 1) ? (radius) => radius * scale(distortion, radius) : null,
    fringes: hasMeaningfulCurve([...red, ...blue], 1)
      ? (radius) => [scale(red, radius), scale(blue, radius)]
      : null,
    gain: hasMeaningfulCurve(vignette, 1)
      ? (radius) => clampGain(sampleRadialCurve(vignette, radius, 1))
      : null,
  };
}

/** After a first number of no use to us, each list holds a row of radii and a row for each kind of value. */
function readKnots(metadata: EmbeddedLensCorrectionMetadata): Knots | null {
  const distortion = metadata.embeddedDistortionCoefficients;
  const vignette = metadata.embeddedVignetteCoefficients;
  const tca = metadata.embeddedTcaCoefficients;
  if (!isFiniteNumberArray(distortion) || !isFiniteNumberArray(vignette) || !isFiniteNumberArray(tca))
    return null;
  const lengths = [distortion.length, tca.length, vignette.length].join();
  const isLong = lengths === '23,31,23';
  if (!isLong && lengths !== '19,29,19') return null;

  const row = (list: readonly number[], index: number, length = isLong ? 11 : 9) =>
    list.slice(1 + index * length, 1 + (index + 1) * length);
  // The long layout leaves the centre out of the colour list.
  const tcaRow = (index: number) => (isLong ? [0, ...row(tca, index, 10)] : row(tca, index));
  const radii = row(distortion, 0);
  const isSound =
    areMatchingRadii(radii, row(vignette, 0)) &&
    areMatchingRadii(radii, tcaRow(0)) &&
    areStrictlyIncreasing(radii) &&
    row(vignette, 1).every((brightness) => brightness > 0);
  if (!isSound) return null;

  const crop = CROPPED_MODES.includes(metadata.embeddedLensCorrectionCropMode ?? 0) ? CROP_FACTOR : 1;
  return {
    radii: radii.map((radius) => radius * crop),
    distortion: row(distortion, 1),
    vignette: row(vignette, 1),
    red: tcaRow(1),
    blue: tcaRow(2),
  };
}

const areMatchingRadii = (some: readonly number[], others: readonly number[]) =>
  some.every((radius, index) => Math.abs(radius - (others[index] ?? Infinity)) <= 1e-6);

/**
 * The lens map needs the scales by the radius of the corrected image. Null when that image would fold back on itself.
 */
function buildFujiDestinationGeometryCurves(knots: Knots) {
  const sourceRadii = range(DESTINATION_KNOTS).map((index) => index / (DESTINATION_KNOTS - 1));
  const scalesOf = (values: readonly number[], unity: number) =>
    sourceRadii.map((radius) => 1 + sampleRadialCurve(curveOf(knots.radii, values), radius, 0) / unity);
  const distortion = scalesOf(knots.distortion, 100);
  const red = scalesOf(knots.red, 1);
  const blue = scalesOf(knots.blue, 1);
  const radii = sourceRadii.map((radius, index) => radius / (distortion[index] ?? 1));
  const arePositive = [...distortion, ...red, ...blue].every(isPositiveNumber);
  if (!arePositive || !areStrictlyIncreasing(radii)) return null;
  return { distortion: curveOf(radii, distortion), red: curveOf(radii, red), blue: curveOf(radii, blue) };
}
