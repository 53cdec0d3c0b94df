/*
 * Checks the sign, rounding and unit of slider values as text: 0.3 may read `+0`, but an exact 0
 * has no plus.
 */
import { expect, test } from 'vitest';
import { sliderValueText } from './sliderLook.ts';

test.each([
  ['exposure', 0.5, '+0.50'],
  ['exposure', 0, '0.00'],
  ['rotation', -1.25, '-1.3°'],
  ['cropSize', 100, '+100%'],
  ['brightness', 0.3, '+0'],
  ['brightness', -0.3, '0'],
  ['contrast', -2.5, '-2'],
  ['dehaze', 12.4, '+12.4'],
] as const)('%s at %d reads %s', (key, value, text) => {
  expect(sliderValueText(key, value)).toBe(text);
});
