/*
 * Runs the still reader over a folder of unusual sample files and compares a few chosen values of
 * each result. A second, smaller table passes what was read on to the exiftool step and checks the
 * lens name that comes out. Both tables depend on the machine: without the samples everything is
 * skipped, and without exiftool only the second table is.
 */
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { moreSampleMedia } from '../../../common/testing/sampleMedia.ts';
import { completeWithExiftool } from '../exiftool/completeRecord.ts';
import { withLibrary } from '../testing/exampleLibrary.ts';
import { readStillMetadata } from './index.ts';

const odd = (name = '') => moreSampleMedia('odd-files', name);
withLibrary();

/**
 * A program that can't be started doesn't make spawnSync throw; its status is then null, so this
 * becomes false. It runs while the file loads because skipIf needs the answer before any test
 * starts.
 */
const hasExiftool = spawnSync('exiftool', ['-ver']).status === 0;

describe.skipIf(!existsSync(odd()))(
  'files of old cameras and of other programs (skipped without them)',
  () => {
    // The rating is added to the type because the reader returns it beside the metadata, not in
    // it. Each row lists only the values that its file is there to prove.
    it.each<[string, FileMetadata & { rating?: number }]>([
      ['nikon-d70s.nef', { iso: '200', lensModel: '50mm f/1.8 D' }],
      ['nikon-d1-cut.nef', { iso: '200' }],
      ['nikon-z9-iso-102400.dng', { iso: '102400' }],
      ['canon-moved-maker-note.jpg', { lensModel: '3.8-247mm', iso: '800' }],
      ['canon-ixus-400.jpg', { lensModel: '7.4-22.2mm', iso: '50' }],
      ['shutter-apex.jpg', { exposureTime: '1/97' }],
      ['rating-xap.jpg', { rating: 3, lensModel: 'EF24-70mm f/2.8L USM' }],
      ['rating-fujifilm.jpg', { rating: 3 }],
      ['sony-portrait.hif', { afPoint: null }],
      ['sony-upside-down.hif', { afPoint: null }],
      ['time-in-iptc.jpg', { creationTime: '2009-09-09 17:00:00' }],
      ['time-in-xmp.jpg', { creationTime: '2013-07-05 03:18:27' }],
      ['exif-in-text-chunk.png', { cameraModel: 'NIKON D1X', creationTime: '2004-06-21 23:37:53.06' }],
      [
        'all-in-xmp.png',
        {
          cameraModel: 'Canon EOS 70D',
          lensModel: 'EF-S55-250mm f/4-5.6 IS STM',
          iso: '250',
          aperture: 'f/7.1',
          exposureTime: '1/400',
          focalLength: '250 mm',
          creationTime: '2019-07-14 09:21:11.47',
          latitude: expect.closeTo(55.9113, 4),
          longitude: expect.closeTo(36.9635, 4),
        },
      ],
      ['orientation-5.jpg', { orientation: 5 }],
      ['turn-only-in-exif.heic', { orientation: 6 }],
      ['position-as-text.jpg', { latitude: null, longitude: null }],
      ['absurd-width.tif', { resolution: 'Unknown' }],
    ])('%s', async (name, expected) => {
      const still = await readStillMetadata(odd(name));
      // The rating is merged in so that one comparison covers both. toMatchObject ignores keys
      // that the row doesn't name, but a named null must really be null, not missing. If nothing
      // could be read, the listed values are absent and the test fails.
      expect({ ...still?.metadata, rating: still?.rating }).toMatchObject(expected);
    });

    // The D70s file is in both tables: the reader alone gives "50mm f/1.8 D", the exiftool step
    // the full name.
    it.skipIf(!hasExiftool).each([
      ['nikon-d70s.nef', 'AF Nikkor 50mm f/1.8D'],
      ['nikon-d5300-sigma.jpg', 'Sigma 18-250mm F3.5-6.3 DC Macro OS HSM'],
      ['pentax-sigma.jpg', 'Sigma AF 10-20mm F4-5.6 EX DC'],
      ['canon-ixus-400.jpg', '7.4-22.2mm'],
    ])('with exiftool, the lens of %s is %s', async (name, lensModel) => {
      const still = await readStillMetadata(odd(name));
      expect(await completeWithExiftool(odd(name), still?.metadata ?? {})).toMatchObject({ lensModel });
    });
  },
);
