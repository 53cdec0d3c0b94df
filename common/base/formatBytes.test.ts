/*
 * Checks unit choice and rounding; sizes beyond the largest unit stay in TB.
 */
import { expect, it } from 'vitest';
import { formatBytes } from './formatBytes.ts';

it.each([
  [0, '0 bytes'],
  [1023, '1023 bytes'],
  [1536, '1.5 KB'],
  [199_229_440, '190.0 MB'],
  [3 * 1024 ** 5, '3072.0 TB'],
])('%i bytes', (bytes, shown) => {
  expect(formatBytes(bytes)).toBe(shown);
});
