import { expect, it } from 'vitest';
import { formatValue } from './ValueColumn.tsx';

it.each([
  ['iso', '200', 'ISO 200'],
  ['exposureTime', '1/250', '1/250 s'],
  ['exposureTime', '30s', '30 s'],
  ['exposureTime', '2秒', '2 s'],
  ['exposureTime', '__nodata__', 'nodata'],
  ['aperture', 'f/2.8', 'f/2.8'],
] as const)('writes %s %s as %s', (axis, value, text) => expect(formatValue(axis, value)).toBe(text));
