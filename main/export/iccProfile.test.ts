/*
 * Checks how a colour profile is split over APP2 segments, where these go and what they replace,
 * on tiny JPEGs put together by hand. The helpers build single segments and wrap them between a
 * start marker and picture data, so whole files can be compared byte for byte.
 */
import { randomBytes } from 'node:crypto';
import { expect, it } from 'vitest';
import { bytesOf, jpegParts } from '../containers/index.ts';
import { injectIccProfileIntoJpeg } from './iccProfile.ts';
import { APP0, APP1, APP2, segmentOf } from './jpegSegments.ts';

const START = Buffer.from([0xff, 0xd8]);
/**
 * Behind its scan marker lie the bytes of an APP2 marker, which must not be taken for a segment.
 */
const PICTURE = Buffer.from('ffda0002ffe2ffd9', 'hex');
const jpegWith = (...segments: Buffer[]) => Buffer.concat([START, ...segments, PICTURE]);
const segment = (marker: number, content: string) => segmentOf(marker, Buffer.from(content, 'latin1'));
const added = segment(APP2, 'ICC_PROFILE\0\x01\x01new');

// The length field holds 65,535 at most: 2 for itself, 12 for the identifier, 2 for number and
// count, and 65,519 of profile. One byte more needs a second segment.
it.each([
  [65_519, 1],
  [65_520, 2],
])('a profile of %d bytes takes %d segments', (length, count) => {
  const profile = randomBytes(length);
  const jpeg = injectIccProfileIntoJpeg(jpegWith(), profile);
  const pieces = jpegParts(bytesOf(jpeg))?.colorProfile ?? [];
  // The two bytes before a piece are its number and the count, which are equal in the last one.
  expect(pieces.map(({ offset }) => [jpeg[offset - 2], jpeg[offset - 1]]).at(-1)).toEqual([count, count]);
  const whole = Buffer.concat(pieces.map(({ offset, length }) => jpeg.subarray(offset, offset + length)));
  expect(whole.equals(profile)).toBe(true);
});

it('puts the profile behind the Exif data in place of an old one, and keeps all else', () => {
  const [jfif, exif, list] = [segment(APP0, 'JFIF\0'), segment(APP1, 'Exif\0\0'), segment(APP2, 'MPF\0')];
  const old = [1, 2].map((number) => segment(APP2, `ICC_PROFILE\0${String.fromCharCode(number)}\x02old`));
  expect(injectIccProfileIntoJpeg(jpegWith(jfif, exif, list, ...old), Buffer.from('new'))).toEqual(
    jpegWith(jfif, exif, added, list),
  );
});

it('loses nothing of a damaged JPEG, and leaves alone what is none', () => {
  // This segment claims 65,535 bytes, far beyond the end of the file.
  const head = [segment(APP0, 'JFIF\0'), Buffer.from('ffe1ffff', 'hex')];
  expect(injectIccProfileIntoJpeg(jpegWith(...head), Buffer.from('new'))).toEqual(jpegWith(added, ...head));
  expect(injectIccProfileIntoJpeg(PICTURE, Buffer.from('new'))).toBe(PICTURE);
});
