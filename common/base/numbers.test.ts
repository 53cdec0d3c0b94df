/*
 * Checks typed commas, signs, units and full-width digits, and texts without a number.
 */
import { expect, it } from 'vitest';
import { parseTypedNumber } from './numbers.ts';

it.each([
  ['1,5', 1.5],
  ['-.5', -0.5],
  ['+12 px', 12],
  ['１２．５', 12.5],
  ['ー', undefined],
  ['', undefined],
])('reads the typed text "%s"', (text, number) => {
  expect(parseTypedNumber(text)).toBe(number);
});
