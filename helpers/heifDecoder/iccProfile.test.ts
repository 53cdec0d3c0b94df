/*
 * Writes pictures of one pixel with a profile from `profileOf`, lets sharp convert them to sRGB,
 * and compares what comes out with the expected samples. The profile and the TIFF writer are thus
 * tried together, as another program would read them.
 */
import path from 'node:path';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { profileOf } from './iccProfile.ts';
import { writeTiff } from './tiff.ts';

const folder = makeTemporaryFolder();

// Numbers of ITU-T H.273: primaries 1 sRGB, 9 BT.2020, 12 Display P3; transfer 13 sRGB, 16 PQ, 18 HLG.
it.each<[string, number, number, number[], number[]]>([
  ['sRGB as it is', 1, 13, [200, 100, 50], [200, 100, 50]],
  ['the red of sRGB in Display P3', 12, 13, [234, 51, 35], [255, 0, 0]],
  ['the red of sRGB in BT.2020', 9, 18, [207, 74, 34], [255, 0, 0]],
  ['grey in BT.2020', 9, 13, [128, 128, 128], [128, 128, 128]],
  ['white paper in PQ', 9, 16, [148, 148, 148], [233, 233, 233]],
  ['the brightest white in PQ', 9, 16, [255, 255, 255], [255, 255, 255]],
  ['black in PQ', 9, 16, [0, 0, 0], [0, 0, 0]],
])('shows %s', async (_what, primaries, transfer, samples, expected) => {
  // The samples belong in the name: the three PQ rows share 9-16 and differ only in them.
  const file = path.join(folder, `${primaries}-${transfer}-${samples}.tif`);
  writeTiff(file, { width: 1, height: 1, samples: Uint8Array.from(samples) }, profileOf(primaries, transfer));
  // For primaries 1 the profile is empty, so the file carries none and its samples must come
  // through as they are.
  const shown = await sharp(file).toColourspace('srgb').raw().toBuffer();
  for (const [index, value] of shown.entries())
    expect(Math.abs(value - (expected[index] ?? 0)), [...shown].join()).toBeLessThan(5);
});
