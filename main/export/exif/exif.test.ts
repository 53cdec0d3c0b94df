/*
 * Checks the Exif data from both ends. One group writes them into real JPEGs and reads them back
 * with exiftool, so it is skipped where that program is absent. The tables below it test the
 * parsers of times, fractions and lens names directly, and run everywhere.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import { cameraData, hasExiftool, jpegOf, out, tagsOf, withExportFolder } from '../testing/exampleExports.ts';
import { calculateFrameTimestamp } from './exifTime.ts';
import { parseRational } from './exifValues.ts';
import { batchInjectExif, injectExifFromFileMetadata } from './injectExif.ts';
import { inferLensMake, parseLensSpecification } from './lensName.ts';

withExportFolder();

describe.skipIf(!hasExiftool)('as exiftool reads it', () => {
  it("holds the camera's data in place of what the JPEG had", async () => {
    const jpeg = await sharp(await jpegOf('teal'))
      .withExif({ IFD0: { Artist: 'Somebody' } })
      .toBuffer();
    const tags = tagsOf(injectExifFromFileMetadata(jpeg, cameraData));
    // Validate counts errors, warnings and minor warnings, so three zeros mean that exiftool has
    // no complaint about the structure.
    expect(tags).toMatchObject({
      Validate: '0 0 0',
      Model: 'NIKON Z 8',
      SerialNumber: 6001234,
      Software: 'Kivo Mediascope',
      SubSecDateTimeOriginal: '2024:05:01 10:20:30.12+09:00',
      ExposureTime: 0.004,
      FNumber: 2.8,
      ISO: 400,
      FocalLength: 24,
      FocalLengthIn35mmFormat: 37,
      LensMake: 'NIKON',
      LensInfo: '24 70 2.8 2.8',
      GPSLatitude: 35.6586,
      GPSLongitude: -33.5,
      ExifImageWidth: 48,
      ExifImageHeight: 32,
    });
    // The JPEG had an artist and the camera data have none, so its absence shows that the old Exif
    // data are replaced, not merged.
    expect(tags).not.toHaveProperty('Artist');
  });

  it('is valid without any data, and has no position with half of one', async () => {
    const tags = tagsOf(injectExifFromFileMetadata(await jpegOf('teal'), { latitude: 3 }));
    expect(tags).toMatchObject({ Validate: '0 0 0', Software: 'Kivo Mediascope' });
    expect(tags).not.toHaveProperty('GPSVersionID');
  });

  it('loses no more than the value that does not fit', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Each value breaks a different limit. The exposure time has 16 decimals, of which nine are
    // kept; a focal length can't be negative in an unsigned fraction; an ISO of 102400 is above
    // the 65,535 of a short; and the serial number alone is longer than a JPEG segment, so it is
    // left out as the longest value.
    const odd = {
      exposureTime: '0.3333333333333333',
      focalLength: '-5 mm',
      iso: '102400',
      lensModel: 'Гелиос 58 Ä',
      serialNumber: 'x'.repeat(70_000),
    };
    const tags = tagsOf(injectExifFromFileMetadata(await jpegOf('teal'), { ...cameraData, ...odd }));
    expect(tags).toMatchObject({ DateTimeOriginal: '2024:05:01 10:20:30', ExposureTime: 0.333333333 });
    // The six Cyrillic letters each become a question mark, while the ASCII part stays readable.
    expect(tags.LensModel).toMatch(/^\?{6} 58 /);
    for (const name of ['FocalLength', 'ISO', 'SerialNumber']) expect(tags).not.toHaveProperty(name);
  });

  it('gives each frame of a clip its own time, and goes on after one that is missing', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    writeFileSync(out('b.jpg'), await jpegOf('teal'));
    // Only b.jpg was written, so the first frame fails. Progress still counts it, but the returned
    // number of successes is 1.
    const frames = ['a.jpg', 'b.jpg'].map((name) => ({ imagePath: out(name), frameNumber: 45 }));
    const onProgress = vi.fn();
    expect(await batchInjectExif(frames, '/clips/祭.mov', cameraData, onProgress)).toBe(1);
    expect(onProgress.mock.calls.join(' ')).toBe('1,2 2,2');
    // The clip begins at 30.12 seconds, and frame 45 is 1.5 seconds later at 30 frames a second,
    // which gives 31.62.
    expect(tagsOf(readFileSync(out('b.jpg')))).toMatchObject({
      SubSecDateTimeOriginal: '2024:05:01 10:20:31.62+09:00',
      UserComment: 'Extracted from 祭.mov frame 45',
      Orientation: 1,
    });
  });
});

it('hands back what is no whole JPEG', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // toBe compares identity: the very same buffer must come back, not a copy.
  for (const data of [Buffer.from('text'), (await jpegOf('teal')).subarray(0, 40)])
    expect(injectExifFromFileMetadata(data, cameraData)).toBe(data);
});

// Six frames at 30 a second are 0.2 seconds, which carries 59.900 into the next day; 50 at 25 are
// two seconds, which carries into the next year. The last three starts come back as they are, for
// trailing text, a date of zeros and a rate of zero.
it.each([
  ['2024-05-01T23:59:59.900+09:00', 6, 30, '2024-05-02T00:00:00.100000+09:00'],
  ['2024:12:31 23:59:59-0330', 50, 25, '2025-01-01T00:00:01.000000-0330'],
  ['2024-05-01T10:00:00.1234567Z', 1, 29.97, '2024-05-01T10:00:00.156823Z'],
  ['2024:05:01 10:00:00 extra', 6, 30, '2024:05:01 10:00:00 extra'],
  ['0000:00:00 00:00:00', 6, 30, '0000:00:00 00:00:00'],
  ['2024-05-01T10:00:00', 6, 0, '2024-05-01T10:00:00'],
])('%s and %d frames at %d a second is %s', (start, frame, fps, time) => {
  expect(calculateFrameTimestamp(start, frame, fps)).toBe(time);
});

// Fractions are not reduced, so 2.50 keeps its two decimals as 250/100. With nine decimals,
// 24.0000000001 would need a numerator of 24,000,000,000, which no long can hold, so the
// denominator drops to 100,000,000.
it.each([
  ['2/500', [2, 500]],
  ['2.50', [250, 100]],
  ['30s', [30, 1]],
  ['24.0000000001', [2_400_000_000, 100_000_000]],
  ['bulb', null],
])('%s is the fraction %j', (text, rational) => {
  expect(parseRational(text)).toEqual(rational);
});

// The specification is four fractions: shortest and longest focal length, then the aperture at
// each. A prime lens repeats its values. A recorded make wins over one named in the model, as with
// the Sonnar, and Canonical must not pass for Canon.
it.each([
  ['M.Zuiko 12-50mm F3.5-6.3', null, 'OLYMPUS', '12,1,50,1,3500,1000,6300,1000'],
  ['RF24-70mm F2.8 L IS USM', 'Canon', 'Canon', '24,1,70,1,2800,1000,2800,1000'],
  ['EF100mm f/2.8L Macro IS USM', 'Canon', 'Canon', '100,1,100,1,2800,1000,2800,1000'],
  ['XF18-55mmF2.8-4 R LM OIS', 'FUJIFILM', 'FUJIFILM', '18,1,55,1,2800,1000,4,1'],
  ['Voigtländer 40mm f/2', null, 'VOIGTLANDER', '40,1,40,1,2,1,2,1'],
  ['ＳＩＧＭＡ 35 F1.4', null, 'SIGMA', undefined],
  ['Sonnar for Nikon', 'SONY\0\0', 'SONY', undefined],
  ['Canonical 50mm', null, undefined, undefined],
])('the lens %s with the recorded make %j', (lensModel, lensMake, make, specification) => {
  expect(inferLensMake({ lensModel, lensMake })).toBe(make);
  expect(parseLensSpecification(lensModel)?.join()).toBe(specification);
});
