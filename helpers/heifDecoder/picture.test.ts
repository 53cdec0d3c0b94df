/*
 * Compares `turned` with sharp's own `autoOrient` for the eight EXIF orientations.
 */
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { turned } from './picture.ts';

it.each([1, 2, 3, 4, 5, 6, 7, 8])('carries out the EXIF orientation %i', async (orientation) => {
  // The 18 samples, 0 to 170, all differ, so a misplaced pixel or channel shows. Unequal sides
  // reveal a mix-up of width and height.
  const samples = Uint8Array.from({ length: 3 * 2 * 3 }, (_, index) => 10 * index);
  const stored = sharp(samples, { raw: { width: 3, height: 2, channels: 3 } });
  const labelled = await stored.withMetadata({ orientation }).tiff({ compression: 'none' }).toBuffer();
  const expected = await sharp(labelled).autoOrient().raw().toBuffer({ resolveWithObject: true });
  const { width, height } = expected.info;
  const upright = turned({ width: 3, height: 2, samples }, orientation);
  expect(upright).toEqual({ width, height, samples: Uint8Array.from(expected.data) });
});
