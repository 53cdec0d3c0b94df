import { expect, it } from 'vitest';
import { formatFocusDistanceLabel } from './focusDistance.ts';

it.each([
  ['NIKON CORPORATION', '1.25 m', '1.25 m', '1.25m'],
  ['Nikon', ' 3.0 m', '3.0 m', '3m'],
  ['Nikon', '3.00 m', '3.00 m', '3.00m'],
  ['Nikon', '9999 m', '9999 m', '9999m'],
  ['Nikon', '450000 mm', '450000 mm', '450000mm'],
  ['Nikon', '12000 m', null, null],
  ['Nikon', 'Inf', null, null],
  ['Nikon', 'near', 'near', 'near'],
  ['Nikon', null, null, null],
  ['Canon', '1.25 m', null, null],
])('of a %s, %s is shown as %s', (cameraMake, focusDistance, label, compactLabel) => {
  expect(formatFocusDistanceLabel({ cameraMake, focusDistance })).toBe(label);
  expect(formatFocusDistanceLabel({ cameraMake, focusDistance }, { compact: true })).toBe(compactLabel);
});
