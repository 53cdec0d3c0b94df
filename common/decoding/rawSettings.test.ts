/*
 * Normalizes a value that is no record, then one that mixes good, bad and unknown fields, and
 * compares each result with the defaults.
 */
import { expect, it } from 'vitest';
import { DEFAULT_RAW_SETTINGS, normalizeRawSettings } from './rawSettings.ts';

it('keeps valid RAW settings and replaces the others', () => {
  expect(normalizeRawSettings('nothing')).toEqual(DEFAULT_RAW_SETTINGS);
  // 'false' is no boolean, so the default true stays; 140.5 comes down to the maximum, 100.
  expect(
    normalizeRawSettings({
      developModeEnabled: 'false',
      nikonDefaultEngine: 'libraw',
      dcpRootPath: ' /profiles ',
      librawBayerDemosaic: 'best',
      librawXtransPasses: 1,
      librawAutoEvEnabled: false,
      cameraMatchAmount: 140.5,
      unknown: 1,
    }),
  ).toEqual({
    ...DEFAULT_RAW_SETTINGS,
    nikonDefaultEngine: 'libraw',
    dcpRootPath: '/profiles',
    librawXtransPasses: 1,
    librawAutoEvEnabled: false,
    cameraMatchAmount: 100,
  });
});
