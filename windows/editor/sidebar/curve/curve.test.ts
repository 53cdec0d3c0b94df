/*
 * Tests the curve helpers and the histogram path without drawing anything. The first group adds,
 * moves and removes points, the second checks when a preset or grade leaves the curves switched
 * on, and the last checks how the histogram is scaled. The expected numbers depend on the
 * positions of the default curve's points, so a change to that curve changes them too.
 */
import { range } from 'es-toolkit';
import { describe, expect, test } from 'vitest';
import { DEFAULT_EDIT } from '../../../../common/edit/edit.ts';
import {
  curvePoints,
  encodeCurve,
  DEFAULT_TONE_CURVE_POINTS as IDENTITY,
  normalizeCurve,
} from '../../../../common/edit/toneCurve.ts';
import { MASTER_TONE_CURVE_PRESETS } from '../../../../common/edit/toneCurvePresets.ts';
import {
  addCurvePoint,
  moveCurvePoint,
  removeCurvePoint,
  withColorGrade,
  withCurve,
  withCurvePreset,
} from './curveChanges.ts';
import { histogramPath } from './plotPaths.ts';

describe('points', () => {
  test('an added point keeps its fractions and takes its place in the order', () => {
    expect(curvePoints(addCurvePoint(IDENTITY, { x: 60.25, y: 80.5 }) ?? [])[2]).toEqual({
      x: 60.25,
      y: 80.5,
    });
  });

  // There is plenty of room at x 200, between the points at 127 and 255, so only the number of
  // points can refuse this one.
  const full = encodeCurve(range(129).map((index) => ({ x: index < 128 ? index : 255, y: index })));
  // At 43.9 the point is 0.9 from its neighbour at 43, under the required 1. At the edges x is
  // first clamped to 0.5 or 254.5, which is within 1 of an end point.
  test.each([
    ['beside another', IDENTITY, 43.9],
    ['at the left edge', IDENTITY, -3],
    ['at the right edge', IDENTITY, 255],
    ['to a full curve', full, 200],
  ])('none is added %s', (_, curve, x) => {
    expect(addCurvePoint(curve, { x, y: 100 })).toBeNull();
  });

  // x keeps its fraction but stops half a unit short of the neighbours at 43 and 128, giving 43.5
  // and 127.5. y becomes a whole number from 0 to 255, so 100.6 ends at 101.
  test.each([
    [
      { x: 90.3, y: 100.6 },
      { x: 90.3, y: 101 },
    ],
    [
      { x: 400, y: 300 },
      { x: 127.5, y: 255 },
    ],
    [
      { x: 0, y: -20 },
      { x: 43.5, y: 0 },
    ],
  ])('a point dragged to %o ends at %o', (to, expected) => {
    expect(curvePoints(moveCurvePoint(IDENTITY, 2, to))).toEqual(curvePoints(IDENTITY).with(2, expected));
  });

  test('a drag between stored points that leave no room still gives a curve that can be read again', () => {
    // The dragged point lies at 100.1 between 100 and 100.2. Its limits would be 100.5 and 99.7,
    // which have crossed, so x stays put and only y moves to 105.
    const tight = [-2, 0, 0, 100, 90, 100.1, 100, 100.2, 110, 255, 255];
    expect(normalizeCurve(moveCurvePoint(tight, 2, { x: 200, y: 105 }))).not.toBeNull();
  });

  test('without its inner points a curve is the line between its ends', () => {
    // Each pass removes index 1, the first inner point still left, because the rest move up by
    // one.
    expect(range(5).reduce((curve) => removeCurvePoint(curve, 1), IDENTITY)).toEqual([-2, 0, 0, 255, 255]);
  });
});

describe('the switch of the curves', () => {
  const softS = MASTER_TONE_CURVE_PRESETS['soft-s'];
  // Both start switched on with one shaped channel, so an "off" below must come from the preset or
  // grade itself.
  const [shapedMaster, shapedRed] = [
    withCurve(DEFAULT_EDIT, 'master', softS, true),
    withCurve(DEFAULT_EDIT, 'red', softS, true),
  ];
  test.each([
    ['Linear on the only shaped channel', withCurvePreset(shapedRed, 'red', IDENTITY, false), false],
    ['Linear on red beside a shaped master', withCurvePreset(shapedMaster, 'red', IDENTITY, false), true],
    ['Neutral on shaped colours', withColorGrade(shapedRed, 'neutral'), false],
    ['Neutral beside a shaped master', withColorGrade(shapedMaster, 'neutral'), true],
    ['Warm Hi', withColorGrade(DEFAULT_EDIT, 'warm'), true],
  ])('%s', (_, curves, isOn) => {
    expect(curves.toneCurveEnabled).toBe(isOn);
  });
});

test('the histogram behind the curve is scaled by its inner bins', () => {
  // `with` returns a copy, so green and blue can share `clipped` while red alone gets a count at
  // 100.
  const clipped = new Uint32Array(256).with(0, 9000).with(255, 9000);
  const hist = { r: clipped.with(100, 30), g: clipped, b: clipped };
  // Green has counts only in its two outer bins, which the scale leaves out.
  expect(histogramPath(hist, 'green')).toBeNull();
  // The master takes the mean of the channels, so bin 100 holds 30 / 3 = 10 and is the tallest
  // inner bin: 255 - 220 = 35. Bin 0 with its 9000 would rise far above the plot and is held at 8.
  expect(histogramPath(hist, 'master')).toMatch(/^M0 255L0 8\.0L2 255\.0.*L100 35\.0L/);
});
