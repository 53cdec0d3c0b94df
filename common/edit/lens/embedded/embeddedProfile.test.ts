/*
 * Feeds small hand-made coefficient lists in several makers' layouts through the profile builder
 * and reads the lens map back as plain scales and gains. One table pins the numbers for sound
 * lists, another holds data that must yield neither availability nor a profile, and the last test
 * covers the switches and a source that is too narrow. Some lists are shared between the tests, so
 * a changed number can shift several cases.
 */
import { range } from 'es-toolkit';
import { expect, it } from 'vitest';
import { sampleLensCorrectionProfile } from '../profile.ts';
import {
  buildEmbeddedLensCorrectionProfile,
  getEmbeddedLensCorrectionAvailability,
} from './embeddedProfile.ts';
import type { EmbeddedLensCorrectionMetadata } from './status.ts';

type List = number[] | null;

const data = (
  cameraMake: string | null,
  distortion: List,
  vignette: List = null,
  tca: List = null,
): EmbeddedLensCorrectionMetadata => ({
  cameraMake,
  embeddedDistortionCoefficients: distortion,
  embeddedVignetteCoefficients: vignette,
  embeddedTcaCoefficients: tca,
});

const all = (count: number, value: number) => range(count).map(() => value);
const eighths = range(9).map((index) => index / 8);
const tenths = range(11).map((index) => index / 10);
/**
 * Brightness in percent, falling from 100 at the centre to 50 at radius 1, where the gain is
 * therefore 100 / 50 = 2.
 */
const fading = (radii: number[]) => radii.map((radius) => 100 - 50 * radius);
/**
 * The parser knows this layout by its lengths of 19, 29 and 19: a leading number, then rows of
 * nine. The colour list needs its extra last number to reach 29.
 */
const shortFuji = (distortion = all(9, -4)) =>
  data(
    'FUJIFILM',
    [0, ...eighths, ...distortion],
    [0, ...eighths, ...fading(eighths)],
    [0, ...eighths, ...all(9, 0.01), ...all(9, -0.01), 0],
  );
/**
 * The colour rows start at radius 0.1, because the parser itself puts the centre back as 0.
 */
const longFuji = data(
  'FUJIFILM',
  [0, ...tenths, ...all(11, 0)],
  [0, ...tenths, ...fading(tenths)],
  [0, ...tenths.slice(1), ...all(10, 0.02), ...all(10, 0)],
);
/**
 * Four knots, then four values; 12288 / 16384 gives the scale 0.75 at the last knot.
 */
const canonScale = [4, 0, 1000, 2000, 3000, 16384, 16384, 16384, 12288];
const canonLight = [4, 0, 1000, 2250, 3000, 8191, 8191, 8191 / 2, 8191 / 4];
const nikon = data('NIKON CORPORATION', [0.04, 0.16, 0.64], [1, 2, 3]);

/** By how much red, green and blue lie further out in the source, and the gain, at a radius of the corrected image. */
function measure(metadata: EmbeddedLensCorrectionMetadata, radius: number, options = {}): number[] {
  const profile = buildEmbeddedLensCorrectionProfile(metadata, 600, 400, 65, options);
  // Walks the diagonal towards a corner. With 65 nodes a side, the radii used here fall on nodes:
  // 0.5 reads u = 0.75, which is node 48.
  const { mapA, mapB } = sampleLensCorrectionProfile(profile, 0.5 + radius / 2, 0.5 - radius / 2);
  // Undoes the builder's mapping between pixel centres: half of 599 is 299.5, so an unmoved
  // position gives 1.
  const scaleOf = (u: number) => ((u - 0.5) * 600) / (radius * 299.5);
  expect(((0.5 - mapA[3]) * 400) / (radius * 199.5)).toBeCloseTo(scaleOf(mapA[2]));
  return [scaleOf(mapA[0]), scaleOf(mapA[2]), scaleOf(mapB[0]), mapB[2]];
}

const near = (numbers: number[]) => numbers.map((number) => expect.closeTo(number, 4));

// For the short Fujifilm lists at 0.5, the scale 0.96 leads to source radius 0.48. That is 0.84 of
// the way from knot 0.375 to knot 0.5, so the gains 1 / 0.8125 and 1 / 0.75 are blended in that
// proportion. Crop mode 4 stretches the radii by 1.25, so radius 1 reads the brightness 60 of knot
// 0.8.
it.each([
  ['Nikon', nikon, 0.5, [1.03, 1.03, 1.03, 1.421875]],
  ['Nikon, too dark to mend', data('NIKON', null, [20, 0, 0]), 1, [1, 1, 1, 8]],
  ["Nikon's numbers without a make", data(null, null, [1, 0, 0]), 1, [1, 1, 1, 2]],
  // Of three knots, the first two lie at 0.25 and 0.75.
  ['Sony', data('SONY', [0, 4096, 0], all(3, 8192)), 0.5, [1.125, 1.125, 1.125, Math.SQRT2]],
  ['Sony, before the first knot', data('SONY', all(3, 4096)), 0.125, [1.125, 1.125, 1.125, 1]],
  [
    'Sony, fringes alone',
    data('SONY', null, null, [...all(2, 2 ** 14), ...all(2, -(2 ** 14))]),
    1,
    [129 / 128, 1, 127 / 128, 1],
  ],
  ['Fujifilm, short', shortFuji(), 0.5, [0.9696, 0.96, 0.9504, 0.16 / 0.8125 + 0.84 / 0.75]],
  ['Fujifilm, long', longFuji, 1, [1.02, 1, 1, 2]],
  ['Fujifilm, cropped', { ...longFuji, embeddedLensCorrectionCropMode: 4 }, 1, [1.02, 1, 1, 1 / 0.6]],
  // The corner meets the last knot, and the gain is that of the source radius, 0.75.
  ['Canon', data('Canon', canonScale, canonLight), 1, [0.75, 0.75, 0.75, 2]],
  // 0.8 · (1 + 0.25) = 1
  ['Leica', data('Leica Camera AG', [0.25 / 0.64, 0, 0, 1]), 1, [0.8, 0.8, 0.8, 1]],
])('corrects by the numbers of %s', (_maker, metadata, radius, expected) => {
  expect(measure(metadata, radius)).toEqual(near(expected));
});

// For Fujifilm and Canon, one unsound list discards the whole model. In the folding case the last
// scale is 1.9, so the outermost knot lands at 1 / 1.9 ≈ 0.53, further in than its neighbour.
it.each([
  ['OM System', { ...nikon, cameraMake: 'OM SYSTEM', vignetteControl: 'Normal' }],
  ['Nikon, two numbers', data('NIKON', [0.1, 0.1])],
  ['Nikon, no number', data('NIKON', [0.1, Number.NaN, 0])],
  ['Sony, all zero', data('SONY', all(4, 0), all(4, 0), all(8, 0))],
  ['Sony, too many knots or an odd colour list', data('SONY', all(17, 9), null, all(5, 9))],
  ['Fujifilm, mixed layouts', { ...shortFuji(), embeddedTcaCoefficients: longFuji.embeddedTcaCoefficients }],
  ['Fujifilm, folding back', shortFuji([0, 0, 0, 0, 0, 0, 0, 0, 90])],
  ['Canon, one curve', data('Canon', canonScale)],
  ['Canon, not from the centre', data('Canon', canonScale.with(1, 1), canonLight)],
  ['Canon, a knot too far out', data('Canon', canonScale.with(4, 8193), canonLight)],
  ['Canon, a value of zero', data('Canon', canonScale, canonLight.with(8, 0))],
  ["Canon's numbers without a make", data(null, canonScale, canonLight)],
  ['Panasonic, no scale', data('Panasonic', [0.1, 0, 0])],
])('corrects nothing for %s', (_what, metadata) => {
  expect(getEmbeddedLensCorrectionAvailability(metadata)).toEqual({ distortion: false, vignette: false });
  expect(buildEmbeddedLensCorrectionProfile(metadata, 600, 400)).toBeNull();
});

it('leaves out what is switched off, and fringes with the distortion', () => {
  expect(measure(longFuji, 1, { distortionEnabled: false })).toEqual(near([1, 1, 1, 2]));
  // The distortion row of these lists is all zero, so the fringes alone make distortion true.
  expect(
    buildEmbeddedLensCorrectionProfile(longFuji, 600, 400, 65, { vignetteEnabled: false }),
  ).toMatchObject({
    candidateKey: 'fuji-embedded',
    availableCorrections: { distortion: true, tca: true, vignetting: false },
  });
  const off = { distortionEnabled: false, vignetteEnabled: false };
  expect(buildEmbeddedLensCorrectionProfile(nikon, 600, 400, 65, off)).toBeNull();
  // The data are usable here; the width of 1 is what rules the profile out.
  expect(buildEmbeddedLensCorrectionProfile(nikon, 1, 400)).toBeNull();
});
