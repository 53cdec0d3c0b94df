/*
 * Checks the rules that decide what the engine panels offer, as tables of inputs and results.
 * Apple RAW cases compare a decoder's report with the full offer, and the rest cover the sensor
 * pattern and the decode time.
 */
import { difference } from 'es-toolkit';
import { expect, test } from 'vitest';
import type { AppleRawProbeResult } from '../../../../common/decoding/rawDecoding.ts';
import { CAPABLE_APPLE_RAW } from '../../../../common/testing/exampleAppleRawProbe.ts';
import { appleRawControlsOf, cfaPatternOf, formatDecodeTime } from './panelRules.ts';

/**
 * Flattens switches and filters into one list of names; a switch that is off yields an empty
 * array, which flatMap drops.
 */
function offeredBy(probe: AppleRawProbeResult | undefined): string[] {
  const { filters, ...switches } = appleRawControlsOf(probe);
  return [
    ...Object.entries(switches).flatMap(([name, isOffered]) => (isOffered ? name : [])),
    ...filters.map(({ key }) => key),
  ];
}

test.each([
  [{}, []],
  [{ selectedDecoderVersion: '9.dng' }, ['hasColorNr', 'detail', 'moire']],
  [
    { luminanceNoiseReductionSupported: false, localToneMapSupported: false },
    ['hasLuminanceNr', 'localToneMap'],
  ],
  [{ lensCorrectionSupported: false, contrastSupported: false }, ['hasLensCorrection', 'contrast']],
])('an Apple RAW decoder that reports %o lacks %o', (report, lacking) => {
  // No probe offers everything, so the difference is exactly what the report takes away, in the
  // order of the full offer.
  expect(difference(offeredBy(undefined), offeredBy({ ...CAPABLE_APPLE_RAW, ...report }))).toEqual(lacking);
});

// Both undefined and null fall back to the extension, in either case; a report wins even over
// .raf.
test.each([
  ['a.RAF', undefined, 'xtrans'],
  ['a.arw', null, 'bayer'],
  ['a.raf', 'bayer', 'bayer'],
  ['a.nef', 'non-cfa', 'non-cfa'],
])('%s, reported as %s, is demosaiced as %s', (path, reported, pattern) => {
  expect(cfaPatternOf(path, reported)).toBe(pattern);
});

test('a decode’s time loses a decimal from ten seconds on', () => {
  expect([5430, 12_140].map(formatDecodeTime)).toEqual(['5.43s', '12.1s']);
});
