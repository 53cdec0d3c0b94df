import { expect, it } from 'vitest';
import { formatCoords, formatDelta, readOffset, readTolerance } from './matchTexts.ts';

it.each([
  ['', 0, 90],
  ['-', 0, 90],
  ['0', 0, 90],
  ['-5', -5, 1],
  ['12.7', 12, 12],
  ['28800', 28800, 28800],
])('reads "%s" as an offset of %i s and a tolerance of %i s', (text, offset, tolerance) => {
  expect(readOffset(text)).toBe(offset);
  expect(readTolerance(text)).toBe(tolerance);
});

it('shows how far away a photo is', () => {
  expect([null, 420, 12_500].map(formatDelta)).toEqual(['-', '420 ms', '12.5 s']);
  expect(formatCoords(36.4485753, -116.855245)).toBe('36.448575, -116.855245');
  expect(formatCoords(0, null)).toBe('-');
});
