import assert from 'node:assert';
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { describe, expect, it } from 'vitest';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { findEmbeddedPreviews, findExif, inspectFile, readMovie, textOf } from './index.ts';

const samples = sampleMedia();

describe.skipIf(!existsSync(samples))('files of cameras (skipped without ../shared/media)', () => {
  it.each([
    ['raw/nikon-z8-lossless.nef', 1, ['1500x1000 283414', '1500x1000 269763']],
    ['raw/nikon-z5-portrait.nef', 6, ['1500x1000 310214', '1500x1000 292988']],
    ['raw/nikon-z9-high-efficiency.nef', 1, ['1500x1000 96338', '1500x1000 91155']],
    ['raw/nikon-z9-he-dx.dng', 1, ['640x424 5893', '256x171 2021']],
    ['raw/nikon-d70-header.nef', 1, []],
    ['raw/sony-a330.arw', 1, ['1500x1000 213477', '160x120 3598']],
    ['raw/sony-a7iii-header.arw', 1, []],
    ['raw/canon-s90.cr2', 1, ['1200x900 111766', '160x120 7291']],
    ['raw/canon-eos-r6.cr3', 1, ['1620x1080 237313', '160x120 12840']],
    ['raw/pentax-k3ii.pef', 1, ['1500x1000 248068', '720x480 53753', '160x120 6540']],
    ['raw/panasonic-lx3.rw2', 1, ['8x8 10785']],
    ['raw/fujifilm-xe2.raf', 1, ['1500x1002 94525']],
    ['raw/leica-q2.dng', 1, ['1200x800 173454']],
    ['raw/apple-iphone12pro.dng', 6, []],
    ['jpeg/nikon-d90.jpg', 1, ['570x375 23370', '160x120 9056']],
    ['heif/constructed-10bit-422.heic', 1, ['160x120 7718']],
    ['video/phone-1080p.mp4', 6, []],
  ])('previews of %s', async (name, orientation, expected) => {
    const found = await inspectFile(resolve(samples, name), findEmbeddedPreviews);
    assert(found);
    expect(found.previews.map(({ width, height, length }) => `${width}x${height} ${length}`)).toEqual(
      expected,
    );
    expect(found.orientation).toBe(orientation);
  });

  // Texts that stand apart from their entries, and so are found only when the offsets are taken right.
  it.each([
    ['raw/nikon-z8-lossless.nef', 'nikon', 0x001d, '6048599'],
    ['raw/nikon-z9-he-dx.dng', 'nikon', 0x001d, '3020326'],
    ['raw/canon-s90.cr2', 'canon', 0x0007, 'Firmware Version 1.01'],
    ['raw/canon-eos-r6.cr3', 'canon', 0x0095, 'EF100mm f/2.8L Macro IS USM'],
    ['raw/sony-a330.arw', 'sony', 0xb020, 'Standard'],
    ['raw/fujifilm-xe2.raf', 'fujifilm', 0x1000, 'NORMAL'],
    ['raw/panasonic-lx3.rw2', 'panasonic', 0x0025, 'F350807010058'],
    ['raw/pentax-k3ii.pef', 'pentax', 0x0229, '6211161'],
    ['heif/constructed-10bit-422.heic', 'nikon', 0x001d, '8057478'],
  ])('the maker note of %s', async (name, maker, tag, expected) => {
    const note = await inspectFile(resolve(samples, name), (bytes) => {
      const found = findExif(bytes)?.makerNote;
      return { maker: found?.maker, text: found?.directory ? textOf(found.directory, tag) : null };
    });
    expect(note).toEqual({ maker, text: expected });
  });

  it('the headers of a clip whose structure stands at its end', async () => {
    const movie = await inspectFile(resolve(samples, 'video/apple-iphone6-gps.mov'), readMovie);
    expect(movie?.createdAt).toBe(Date.UTC(2019, 6, 24, 8, 25, 57));
    expect(movie?.durationSeconds).toBeCloseTo(4, 1);
    const picture = {
      kind: 'vide',
      codec: 'avc1',
      width: 568,
      height: 320,
      orientation: 6,
      sampleCount: 120,
    };
    expect(movie?.tracks[1]).toMatchObject(picture);
  });
});
