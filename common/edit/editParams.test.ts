/*
 * Pins down how slider values are read, clamped, snapped and stepped by the wheel, and that the
 * panel's lists cover the sliders.
 */
import { expect, it } from 'vitest';
import {
  ALL_SLIDER_KEYS,
  CROP_AZ_KEYS,
  DEFAULT_PARAMS,
  normalizeEditParams,
  paramsInRange,
  SLIDER_GROUPS,
  type SliderKey,
  snapValue,
  wheelDirectionFromAmount,
} from './editParams.ts';

// Halves round up, also below zero: -0.5 / 0.2 is -2.5, which rounds to -2 and gives -0.4.
it.each<[SliderKey, number, number, step?: number]>([
  ['exposure', 0.123, 0.12],
  ['dehaze', 0.5, 0.6],
  ['dehaze', -0.5, -0.4],
  ['rotation', 50, 45],
  ['cropSize', 0.4, 1],
  ['contrast', 1.26, 1.3, 0.1],
])('snaps %s %d to %d', (key, value, snapped, step) => {
  expect(snapValue(key, value, step)).toBe(snapped);
});

it('reads stored sliders as they are, and draws them within their ranges', () => {
  const params = normalizeEditParams({
    exposure: -900,
    tint: null,
    contrast: '5',
    shadows: Number.NaN,
    other: 1,
  });
  expect(params).toEqual({ ...DEFAULT_PARAMS, exposure: -900 });
  // `fixedKelvin` stays 0 although its minimum is 2000, since only slider keys are clamped.
  expect(paramsInRange(params)).toEqual({ ...DEFAULT_PARAMS, exposure: -5 });
});

it.each([
  [120, false, -1],
  [-3, false, 1],
  [120, true, 1],
  [-3, true, -1],
])('turns a wheel amount of %d (inverted: %s) into %d', (amount, isInverted, direction) => {
  expect(wheelDirectionFromAmount(amount, isInverted)).toBe(direction);
});

it('has a place in the panel for every slider', () => {
  const shown = [...SLIDER_GROUPS.flatMap(({ keys }) => keys), ...CROP_AZ_KEYS];
  // Sorted lists ignore order but still reveal a slider that is missing or listed twice.
  expect(shown.toSorted()).toEqual(ALL_SLIDER_KEYS.toSorted());
});
