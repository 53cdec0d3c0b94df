import { spawnSync } from 'node:child_process';
import { globSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { DEFAULT_ORGANIZE_EXTENSIONS } from '../../common/organize/organizeSettings.ts';
import { moreSampleMedia, sampleMedia } from '../../common/testing/sampleMedia.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { deriveYyyymm } from './captureMonth.ts';
import { normalizeCaptureTime } from './captureTime.ts';

const folder = makeTemporaryFolder();

const FIRST_HOUR_OF_JUNE = new Date(2011, 5, 1, 0, 30).getTime();

const jpegWith = (IFD0: Record<string, string>, IFD2: Record<string, string> = {}) =>
  sharp({ create: { width: 8, height: 8, channels: 3, background: 'teal' } })
    .withExif({ IFD0, IFD2 })
    .jpeg()
    .toBuffer();
const after = (length: number, content: Buffer | string) =>
  Buffer.concat([Buffer.alloc(length), Buffer.from(content)]);

const changed = { DateTime: '2022:03:01 10:00:00' };
const digitized = { DateTimeDigitized: '2023:04:01 10:00:00' };
const unset = { DateTimeOriginal: '0000:00:00 00:00:00' };
const taken = await jpegWith(changed, { ...digitized, DateTimeOriginal: '2024:05:17 10:11:12' });
const xmp = '2001-01-01 xmp:CreateDate="2024-05-31T23:30:00-05:00"';

it.each([
  ['three dates', '2024/05 exif', taken],
  ['an unset clock and a later date', '2023/04 exif', await jpegWith(changed, { ...digitized, ...unset })],
  ['only the date of a change', '2022/03 exif', await jpegWith(changed)],
  ['an unset clock', '2011/06 mtime', await jpegWith({}, unset)],
  ['Exif data in an unknown container', '2024/05 exif', after(1000, taken)],
  ['a labelled date far inside', '2024/05 exif', after(600_000, xmp)],
  ['a date beyond 4 MiB', '2011/06 mtime', after(4_200_000, xmp)],
  ['dates that stand alone', '2021/07 exif', after(0, 'x2020:01:01 1950:01:01 2021:07:08 09:10:11')],
  ['nothing', '2011/06 mtime', after(0, '')],
])('files a picture with %s under %s', async (name, month, content) => {
  writeFileSync(path.join(folder, name), content);
  const { yyyymm, source } = await deriveYyyymm(path.join(folder, name), FIRST_HOUR_OF_JUNE);
  expect(`${yyyymm} ${source}`).toBe(month);
});

it.each([
  ['1979:12:31 23:59:59', null],
  ['1980:01:01', '1980-01-01'],
  ['2100:12:31 23:59:59', '2100-12-31 23:59:59'],
  ['2101:01:01', null],
  ['2023:02:29 10:00:00', null],
  ['2024:02:29 10:00:00', '2024-02-29 10:00:00'],
  ['2024:05:17 24:00:00', null],
  ['2024:13:01', null],
  ['    :  :     :  :  ', null],
])('reads the time "%s" as %s', (written, time) => expect(normalizeCaptureTime(written)).toBe(time));

const samples = globSync([sampleMedia('**/*'), moreSampleMedia('**/*')]).filter((sample) =>
  DEFAULT_ORGANIZE_EXTENSIONS.includes(path.extname(sample).toLowerCase()),
);
const hasExiftool = spawnSync('exiftool', ['-ver']).status === 0;

it.skipIf(samples.length === 0 || !hasExiftool)(
  'finds the month that exiftool finds',
  { timeout: 60_000 },
  async () => {
    const tags = ['-EXIF:DateTimeOriginal', '-EXIF:CreateDate', '-EXIF:ModifyDate', '-XMP:CreateDate'];
    const { stdout } = spawnSync('exiftool', ['-json', '-G0', ...tags, ...samples], { encoding: 'utf8' });
    const told: Record<string, string>[] = JSON.parse(stdout);
    const differences = [];
    for (const { SourceFile = '', ...dates } of told) {
      const date = tags.map((tag) => dates[tag.slice(1)] ?? '').find((text) => /^(198|199|20)/.test(text));
      const expected = date?.slice(0, 7).replace(':', '/') ?? '2011/06';
      const { yyyymm } = await deriveYyyymm(SourceFile, FIRST_HOUR_OF_JUNE);
      if (yyyymm !== expected) differences.push(`${path.basename(SourceFile)}: ${yyyymm}, not ${expected}`);
    }
    expect(told).toHaveLength(samples.length);
    expect(differences).toEqual([]);
  },
);
