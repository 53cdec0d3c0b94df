/*
 * Follows tone curves from their stored form through evaluation and presets to the lookup tables.
 * A curve is either five outputs at fixed inputs or a leading -2 followed by knots as x, y pairs,
 * and both forms have to pass through the same functions.
 */
import { range } from 'es-toolkit';
import { expect, it } from 'vitest';
import {
  DEFAULT_TONE_CURVE_CHANNELS,
  DEFAULT_TONE_CURVE_POINTS,
  evaluateCurve,
  normalizeCurve,
  parsePersistedToneCurves,
} from './toneCurve.ts';
import {
  MASTER_TONE_CURVE_PRESET_IDS,
  masterToneCurvePresetForPoints,
  scaleMasterToneCurvePreset,
  TONE_COLOR_PRESETS,
  toneColorPresetForRgbPoints,
} from './toneCurvePresets.ts';
import {
  buildFineToneCurveLutData,
  buildToneCurveLutData,
  needsFineToneCurveLut,
} from './toneCurveTables.ts';

const DIAGONAL = [-2, 0, 0, 255, 255];
const PEAK = [-2, 0, 0, 100, 200, 255, 50];
const withKnots = (count: number) => [-2, ...range(count - 1).flatMap((x) => [x, x]), 255, 255];

it.each([
  [
    [43.4, 85.5, 128, -4, 300],
    [43, 86, 128, 0, 255],
  ],
  [DIAGONAL, DIAGONAL],
  [withKnots(129), withKnots(129)],
  [withKnots(130), null],
  [[0, 0, 0, 100, 100, 255, 255], null],
  [[-2, 0, 0, 255], null],
  [[-2, 1, 0, 255, 255], null],
  [[-2, 0, 0, 254, 255], null],
  [[-2, 0, 0, 0, 9, 255, 255], null],
  [[-2, 0, 0, 255, 256], null],
  [[-2], null],
  [[43, 85, Number.NaN, 170, 213], null],
  [[43, 85, '128', 170, 213], null],
])('validates curve %#', (stored, curve) => {
  // Five outputs are rounded and clamped, but a fault in a knot list rejects the whole curve. Up
  // to 129 knots are accepted, x has to rise from 0 to 255, and y must stay in range.
  expect(normalizeCurve(stored)).toEqual(curve);
});

it.each([
  [[20, 85, 128, 170, 213], 21.5, 10],
  [DIAGONAL, 77.7, 77.7],
  [PEAK, -5, 0],
  [PEAK, 300, 50],
  [PEAK, 50, 125],
  // Slopes 2 and 55/155 meet in a tangent of 765 / (410 / 2 + 355 * 155 / 55).
  [[-2, 0, 0, 100, 200, 255, 255], 50, 117.0673],
])('evaluates %j at %d', (curve, x, y) => {
  // At the peak the slopes change sign, so the tangent there is 0. Halfway along the first 100
  // inputs this gives 100 + 100 * (2 - 0) / 8 = 125.
  expect(evaluateCurve(curve, x)).toBeCloseTo(y, 3);
});

it('recognises every preset at every strength once it has been stored', () => {
  for (const preset of MASTER_TONE_CURVE_PRESET_IDS.slice(1))
    for (const percent of range(1, 101)) {
      const stored = JSON.parse(JSON.stringify(scaleMasterToneCurvePreset(preset, percent)));
      expect(masterToneCurvePresetForPoints(stored)).toBe(preset);
    }
  expect(scaleMasterToneCurvePreset('soft-s', 50).slice(3, 7)).toEqual([43, 35.5, 85, 78.5]);
  expect(masterToneCurvePresetForPoints(DEFAULT_TONE_CURVE_POINTS)).toBe('linear');
  expect(masterToneCurvePresetForPoints(DIAGONAL)).toBeNull();
  expect(toneColorPresetForRgbPoints(TONE_COLOR_PRESETS.cool.curves)).toBe('cool');
  expect(toneColorPresetForRgbPoints({ ...TONE_COLOR_PRESETS.warm.curves, blue: PEAK })).toBeNull();
});

it('takes the colour curves from one stored key, never from both', () => {
  const stored = {
    toneCurveChannels: { red: PEAK, master: 'x' },
    toneCurvePoints: DIAGONAL,
    toneCurveRgbPoints: { green: PEAK },
  };
  // The broken master falls back to `toneCurvePoints`, but green stays at its default: a filled
  // `toneCurveChannels` hides `toneCurveRgbPoints` entirely. An empty one doesn't.
  expect(parsePersistedToneCurves(stored)).toEqual({
    ...DEFAULT_TONE_CURVE_CHANNELS,
    master: DIAGONAL,
    red: PEAK,
  });
  expect(parsePersistedToneCurves({ ...stored, toneCurveChannels: {} }).green).toEqual(PEAK);
});

it('packs red, green, blue and master into each entry of both tables', () => {
  const curves = { ...DEFAULT_TONE_CURVE_CHANNELS, red: [-2, 0, 255, 255, 0], master: PEAK };
  // Entry 100 starts at byte 400. The inverted red gives 255 - 100 = 155, and the master is stored
  // beside the colours without being applied to them.
  expect([...buildToneCurveLutData(curves).subarray(400, 404)]).toEqual([155, 100, 100, 200]);
  // A third of the way: input 85, where the filtered byte table gives a sixth less.
  const fine = buildFineToneCurveLutData(curves).subarray(1365 * 4);
  // Red has knots and is exact. Green keeps what a filtered table of 256 entries returns at one
  // third: 256 / 3 - 0.5 = 84.83.
  expect([...fine.subarray(0, 2)]).toEqual([
    expect.closeTo(170 / 255, 5),
    expect.closeTo((85 - 1 / 6) / 255, 5),
  ]);
  expect([DEFAULT_TONE_CURVE_CHANNELS, curves].map(needsFineToneCurveLut)).toEqual([false, true]);
});
