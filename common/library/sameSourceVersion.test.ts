import { expect, it } from 'vitest';
import { sameSourceVersion } from './sameSourceVersion.ts';

it.each([
  [7, 1000.4, true],
  [7, undefined, true],
  [7, 1001, false],
  [8, 1000, false],
  [7, 3_601_000, true],
  [7, 3_602_000, false],
  [8, 3_601_000, false],
])('compares a file of 7 bytes, changed at 1000 ms, with %s bytes at %s ms', (size, mtimeMs, isSame) => {
  expect(sameSourceVersion({ size: 7, mtimeMs: 1000 }, size, mtimeMs)).toBe(isSame);
});
