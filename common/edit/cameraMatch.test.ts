/*
 * Checks how stored matches with values out of range, missing or of the wrong type are read.
 */
import { expect, it } from 'vitest';
import { normalizeRawCameraMatch } from './cameraMatch.ts';

it('brings a camera match into its ranges, and drops one that was not measured completely', () => {
  const measured = { ev: 9, red: 0, green: 1, blue: 9, shadowEv: -9, highlightEv: 9 };
  expect(normalizeRawCameraMatch({ ...measured, contrast: null })).toEqual({
    version: 3,
    ev: 1,
    red: 0.65,
    green: 1,
    blue: 1.55,
    shadowEv: -0.75,
    highlightEv: 0.45,
    contrast: 0,
    saturation: 1,
  });
  // A number given as text does not count as measured, and one unusable required value drops the
  // whole match.
  expect(normalizeRawCameraMatch({ ...measured, red: '1' })).toBeNull();
  expect(normalizeRawCameraMatch(null)).toBeNull();
});
