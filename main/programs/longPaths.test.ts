/*
 * Checks that only Windows paths of more than 259 characters get the long form, and that other
 * text stays as it is.
 */
import { expect, it } from 'vitest';
import { openablePath } from './longPaths.ts';

/**
 * Two characters 130 times make 260, past the limit even without drive and name.
 */
const long = 'a\\'.repeat(130);

it.each([
  ['win32', 'C:\\a.mov', 'C:\\a.mov'],
  ['win32', `C:\\${long}b.mov`, `\\\\?\\C:\\${long}b.mov`],
  ['win32', `C:/${long}b.mov`, `\\\\?\\C:\\${long}b.mov`],
  ['win32', `\\\\nas\\photos\\${long}b.mov`, `\\\\?\\UNC\\nas\\photos\\${long}b.mov`],
  ['win32', `\\\\?\\C:\\${long}b.mov`, `\\\\?\\C:\\${long}b.mov`],
  ['win32', `lut3d=C:\\${long}b.cube`, `lut3d=C:\\${long}b.cube`],
  ['darwin', `/${long}b.mov`, `/${long}b.mov`],
] as const)('on %s, programs are given %s as %s', (platform, given, openable) => {
  expect(openablePath(given, platform)).toBe(openable);
});
