import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { rawAround } from '../../common/testing/rawAround.ts';
import { moreSampleMedia, sampleMedia } from '../../common/testing/sampleMedia.ts';
import { addPersistedFolder } from '../store/index.ts';
import { ask, withWindow, writePhoto } from './testing/examplePictures.ts';

const samples = sampleMedia();
const sample = (name: string) => path.join(samples, name);

describe.skipIf(!existsSync(samples))('files of cameras (skipped without ../shared/media)', () => {
  withWindow();
  beforeEach(() => addPersistedFolder(samples));

  async function thumbnailOf(filePath: string): Promise<Buffer> {
    const dataUrl = String(await ask('get-thumbnail', filePath));
    return Buffer.from(dataUrl.split(',')[1] ?? '', 'base64');
  }

  it.each([
    ['raw/nikon-z8-lossless.nef', 640, 427],
    ['raw/nikon-z9-high-efficiency.nef', 640, 427],
    ['raw/canon-eos-r6.cr3', 640, 427],
    ['raw/fujifilm-xe2.raf', 640, 428],
    ['raw/pentax-k3ii.pef', 640, 427],
    // Without a preview: it is developed.
    ['raw/olympus-ep3.orf', 640, 478],
    ['jpeg/truncated.jpg', 290, 442],
    ['heif/apple-iphone11pro.heic', 480, 640],
    ['heif/constructed-10bit-422.heic', 640, 427],
    ['video/phone-1080p.mp4', 360, 640],
    ['video/constructed-prores-422hq.mov', 640, 360],
  ])('%s has a thumbnail of %i by %i', async (name, width, height) => {
    expect(await sharp(await thumbnailOf(sample(name))).metadata()).toMatchObject({
      width,
      height,
      space: 'srgb',
    });
  });

  it.each([
    ['raw/sony-a7iii-header.arw', 'no preview'],
    ['video/red-header.r3d', 'no playable clip beside it'],
    ['video/sony-xavc-header.mp4', "can't be decoded"],
  ])('%s fails since there is %s', async (name, reason) => {
    const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
    expect(await ask('get-thumbnail', sample(name))).toBe('');
    expect(warnings).toHaveBeenCalledWith(expect.stringContaining(reason));
    warnings.mockRestore();
  });

  const oddFiles = moreSampleMedia('odd-files');
  it.skipIf(!existsSync(oddFiles)).each([
    ['heic-named-jpg.jpg', 640, 640],
    ['damaged-with-preview.jpg', 640, 480],
    ['nikon-d1-cut.nef', 160, 120],
    ['old-style-jpeg.tif', 160, 160],
  ])('%s has a thumbnail of %i by %i, and a large preview', async (name, width, height) => {
    addPersistedFolder(oddFiles);
    const filePath = path.join(oddFiles, name);
    expect(await sharp(await thumbnailOf(filePath)).metadata()).toMatchObject({ width, height });
    expect(await ask('get-preview', filePath)).not.toBe('');
  });

  it.skipIf(!existsSync(oddFiles)).each([
    ['lab-8-bit.tif', [84, 80, 95]],
    ['integer-32-bit.tif', [96, 96, 69]],
    ['integer-12-bit.tif', [96, 96, 69]],
    ['planar-tiles.tif', [170, 155, 160]],
  ])('%s is shown in its colours', async (name, colour) => {
    addPersistedFolder(oddFiles);
    const { channels } = await sharp(await thumbnailOf(path.join(oddFiles, name))).stats();
    expect(channels.map(({ mean }) => mean)).toEqual(colour.map((each) => expect.closeTo(each, -1)));
  });

  it('a JPEG is shown under any extension', async () => {
    for (const name of ['a.heic', 'a.nef']) {
      const photo = writePhoto(name, readFileSync(sample('jpeg/canon-eos-20d.jpg')));
      expect(await sharp(await thumbnailOf(photo)).metadata()).toMatchObject({ width: 640 });
    }
  });

  it('a RAW clip shows a frame of the clip beside it', async () => {
    writePhoto('A001.mov', readFileSync(sample('video/sea-640x360.mov')));
    const clip = writePhoto('A001.R3D', readFileSync(sample('video/red-header.r3d')));
    expect(await sharp(await thumbnailOf(clip)).metadata()).toMatchObject({ width: 640, height: 360 });
  });

  it('a preview that is a HEIF picture is decoded', async () => {
    const raw = writePhoto('a.raf', rawAround(readFileSync(sample('heif/constructed-10bit-422.heic'))));
    expect(await sharp(await thumbnailOf(raw)).metadata()).toMatchObject({ width: 640, height: 427 });
  });
});
