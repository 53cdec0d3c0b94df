import { existsSync, readdirSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { hasEndOfJpeg } from './endOfJpeg.ts';
import { isCameraJpegOf, isSameShot } from './sameShot.ts';

describe.skipIf(!existsSync(sampleMedia()))('of real cameras', () => {
  it.each([
    ['nikon-d90', 'nikon-d90.nef', true, true],
    // A program has saved this one.
    ['fujifilm-xe2', 'fujifilm-xe2.raf', true, false],
    ['olympus-ep3', 'olympus-ep3.orf', true, true],
    ['nikon-d90', 'olympus-ep3.orf', false, false],
    ['cmyk', 'nikon-d90.nef', false, false],
  ])(
    "the JPEG %s and %s are of one shot: %s, and it is the camera's own: %s",
    async (jpeg, raw, areSame, isOwn) => {
      const paths = [sampleMedia('jpeg', `${jpeg}.jpg`), sampleMedia('raw', raw)] as const;
      expect([await isSameShot(...paths), await isCameraJpegOf(...paths)]).toEqual([areSame, isOwn]);
    },
  );

  it('every JPEG has its end, except one that was cut off', async () => {
    const names = readdirSync(sampleMedia('jpeg'));
    const haveEnd = await Promise.all(names.map((name) => hasEndOfJpeg(sampleMedia('jpeg', name))));
    expect(names.filter((_, index) => !haveEnd[index])).toEqual(['truncated.jpg']);
  });
});
