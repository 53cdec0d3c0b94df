import { expect, it } from 'vitest';
import { bytes, jpeg, segment } from '../../tests/support/madeUpFiles.ts';
import { getJpegDimensions } from './jpeg.ts';

const behindSegments = bytes(segment(0xe1, 'Exif\0\0'), segment(0xc4, 'tables'), 0xff, 0xff);

it.each([
  ['a plain JPEG', jpeg(1620, 1080), { w: 1620, h: 1080 }],
  ['a progressive one', jpeg(640, 65_535, { marker: 0xc2 }), { w: 640, h: 65_535 }],
  [
    'one with other segments and fill bytes in front',
    jpeg(8, 9, { segments: behindSegments }),
    { w: 8, h: 9 },
  ],
  ['one cut off before its frame', jpeg(1620, 1080).subarray(0, 8), null],
  ['one without a frame', bytes(0xff, 0xd8, 0xff, 0xda), null],
  ['a PNG', Buffer.from('89504e470d0a1a0a', 'hex'), null],
  ['nothing', Buffer.alloc(0), null],
])('gives the size of %s', (_, file, size) => {
  expect(getJpegDimensions(file)).toEqual(size);
});
