import { describe, expect, it } from 'vitest';
import { parseTypedNumber } from '../../common/base/numbers.ts';
import { filledSpan, formatSliderValue, nearestValue } from './sliderValue.ts';

const exposure = { min: -5, max: 5, step: 0.01 };
const size = { min: 120, max: 400, step: 10 };

describe('slider values', () => {
  it.each([
    [0.1 + 0.2, exposure, 0.3],
    [9, exposure, 5],
    [-9, exposure, -5],
    [224, size, 220],
    [0.26, { min: 0.25, max: 4, step: 0.5 }, 0.25],
  ])('%f becomes the nearest that the slider can hold', (value, range, nearest) => {
    expect(nearestValue(value, range)).toBe(nearest);
  });

  it.each([
    [0.5, exposure, ' EV', '+0.50 EV'],
    [-1.25, exposure, '', '−1.25'],
    [-0.001, exposure, '', '0.00'],
    [220, size, ' px', '220 px'],
  ])('%f is written with sign, decimals and unit', (value, range, unit, text) => {
    expect(formatSliderValue(value, range, unit)).toBe(text);
    expect(nearestValue(parseTypedNumber(text) ?? Number.NaN, range)).toBe(nearestValue(value, range));
  });

  it.each([
    [2.5, 0, [0.5, 0.75]],
    [-5, 0, [0, 0.5]],
    [0, 0, [0.5, 0.5]],
  ])('colours the track between the resting value and %f', (value, resting, span) => {
    expect(filledSpan(value, resting, exposure)).toEqual(span);
  });
});
