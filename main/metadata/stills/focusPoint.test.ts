/*
 * Checks the focus box that `readStillMetadata` gives for sample pictures of several makers, and
 * that it is null where no box can be given. Without the folder of samples the suite is skipped.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { sampleMedia } from '../../../common/testing/sampleMedia.ts';
import { readStillMetadata } from './index.ts';

const samples = sampleMedia();

// Where exiftool's tags place them.
describe.skipIf(!existsSync(samples))('focus points (skipped without ../shared/media)', () => {
  // The columns are the centre of the box, its size, the size of the image in whose pixels both
  // count, and the area mode. Where only the centre is recorded, the box is a square of 5% of the
  // width: 1080 gives 54, 1200 gives 60.
  it.each([
    ['raw/nikon-z8-lossless.nef', [5256, 3365], [408, 408], [8256, 5504], '3D-tracking'],
    ['raw/nikon-z9-he-dx.dng', [4128, 2752], [420, 420], [8256, 5504], '3D-tracking'],
    ['raw/canon-eos-m50.cr3', [3392, 2327], [337, 299], [6000, 4000], 'Face + Tracking'],
    ['raw/canon-eos-r6.cr3', [2136, 1460], [400, 432], [5472, 3648], 'Flexizone Single'],
    ['jpeg/canon-eos-20d.jpg', [1760, 1164], [78, 78], [3504, 2336], ''],
    ['jpeg/sony-a7cii-af.jpg', [3306, 1946], [153, 156], [7008, 4672], ''],
    ['jpeg/fujifilm-xe2.jpg', [961, 641], [54, 54], [1080, 1350], ''],
    ['raw/panasonic-lx3.rw2', [960, 720], [96, 96], [1920, 1440], ''],
    ['raw/olympus-ep3.orf', [600, 443], [60, 60], [1200, 896], ''],
  ])('%s', async (still, [x, y], [w, h], [imgW, imgH], areaMode) => {
    const afPoint = (await readStillMetadata(path.join(samples, still)))?.metadata.afPoint;
    expect(afPoint).toEqual({ x, y, w, h, imgW, imgH, areaMode });
  });

  it.each([
    ['raw/nikon-z5-portrait.nef', 'only names points of its grid'],
    ['heif/sony-a7cii-rotated.hif', 'was turned afterwards'],
    ['jpeg/canon-eos-r5-tags.jpg', 'was focused by hand'],
  ])('none in %s, which %s', async (still) => {
    // `toBeNull` doesn't accept undefined, so this also fails when the file can't be read or the
    // member is left out.
    expect((await readStillMetadata(path.join(samples, still)))?.metadata.afPoint).toBeNull();
  });
});
