/*
 * Checks the Canon curve reader against real sample pictures: two that must give curves of a known
 * length and one that must give none. Without the folder of samples the cases are skipped instead
 * of failing.
 */
import { existsSync } from 'node:fs';
import { expect, it } from 'vitest';
import { getEmbeddedLensCorrectionAvailability } from '../../../common/edit/lens/embedded/embeddedProfile.ts';
import { sampleMedia } from '../../../common/testing/sampleMedia.ts';
import { findExif, inspectFile } from '../../containers/index.ts';
import { readCanonLensCurves } from './canonLensCurves.ts';

const curvesOf = (file: string) =>
  inspectFile(sampleMedia(file), (bytes) =>
    readCanonLensCurves(bytes, findExif(bytes)?.makerNote?.directory ?? null),
  );

it.skipIf(!existsSync(sampleMedia())).each([
  ['raw/canon-eos-m50.cr3', 15, 2586, 15421, 1533],
  ['jpeg/canon-eos-r5-tags.jpg', 16, 4543, 15794, 2002],
])('reads the lens curves of %s', async (file, count, lastKnot, lastScale, lastBrightness) => {
  const curves = await curvesOf(file);
  // The knots fill the places 1 to `count`, right behind the count itself, so `list[count]` is the
  // last knot and the end of the list is the last value. With a count of 15 a list has 31 numbers.
  const ends = (list: number[] = []) => [list[0], list[count], list.at(-1)];
  expect(ends(curves?.embeddedDistortionCoefficients)).toEqual([count, lastKnot, lastScale]);
  expect(ends(curves?.embeddedVignetteCoefficients)).toEqual([count, lastKnot, lastBrightness]);
  expect(getEmbeddedLensCorrectionAvailability({ cameraMake: 'Canon', ...curves })).toEqual({
    distortion: true,
    vignette: true,
  });
});

it.skipIf(!existsSync(sampleMedia()))('reads nothing from a packet of another layout', async () => {
  expect(await curvesOf('raw/canon-s90.cr2')).toEqual({});
});
