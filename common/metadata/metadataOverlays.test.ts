/*
 * Checks the overlays on two records, one of which has neither capture time nor position. The
 * first test compares contents; the second compares identity with toBe, since a needless copy
 * would still pass toEqual.
 */
import { expect, it } from 'vitest';
import { overlayCaptureTimes, overlayPositions } from './metadataOverlays.ts';

const files = {
  '/a': { codec: 'NEF', creationTime: '2020', latitude: 1, longitude: 2 },
  '/b': { codec: 'NEF' },
};

it('lays positions and capture times over the files that have them', () => {
  expect(overlayPositions(files, { '/b': { latitude: 3, longitude: 4 } })).toEqual({
    '/a': files['/a'],
    '/b': { codec: 'NEF', latitude: 3, longitude: 4 },
  });
  const corrected = overlayCaptureTimes(files, { '/a': { overriddenCreationTime: '2024' } });
  expect(corrected).toEqual({
    '/a': { ...files['/a'], creationTime: '2024', creationTimeOverridden: true },
    '/b': files['/b'],
  });
  // Without an override for '/a', the flag that the first overlay set to true goes back to false.
  expect(overlayCaptureTimes(corrected, {})['/a']?.creationTimeOverridden).toBe(false);
});

it('copies nothing that stays as it is', () => {
  expect(overlayPositions(files, { '/a': { latitude: 1, longitude: 2 } })).toBe(files);
  expect(overlayCaptureTimes(files, {})).toBe(files);
  expect(overlayCaptureTimes(files, { '/a': { overriddenCreationTime: '2024' } })['/b']).toBe(files['/b']);
});
