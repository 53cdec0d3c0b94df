/*
 * Checks that each look on offer finds its own picture, and that a key without one gets the
 * standard picture.
 */
import { expect, it } from 'vitest';
import { pickablePictureControls } from '../../../common/edit/looks.ts';
import { getPictureControlSampleSrc } from './samples.ts';

it('has a picture for every look that can be picked', () => {
  for (const { key } of pickablePictureControls(false, []))
    expect(getPictureControlSampleSrc(key)).toContain(`/${key.replace('hlg-', '')}.jpg`);
  expect(getPictureControlSampleSrc('asshot')).toContain('/standard.jpg');
});
