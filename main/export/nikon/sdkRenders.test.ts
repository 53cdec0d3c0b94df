import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import type { NikonHlgHeifRequest, SdkEditParams } from '../../../common/export/exportFile.ts';
import * as decoders from '../../decoders/index.ts';
import { setRating } from '../../store/index.ts';
import { beginRun } from '../exportRun.ts';
import { prepareJpegExportBuffer } from '../saveJpeg.ts';
import { answers, hostOn, jpegOf, original, out, withExportFolder } from '../testing/exampleExports.ts';
import { renderWithSdk, saveNikonHlgHeif } from './sdkRenders.ts';

withExportFolder();

const asShot = {
  asShotKelvin: 5200,
  minKelvin: 2500,
  maxKelvin: 10_000,
  asShotColorRecurrence: null,
  asShotColorSpace: 'srgb',
};
let renders: decoders.NikonRenderOptions[];

/** The SDK writes 1000 bytes at the highest quality. */
beforeEach(() => {
  renders = [];
  mkdirSync(out('card'));
  original(out('card', 'hlg.nef'), 'notes (HLG) data');
  vi.spyOn(decoders, 'getNikonAsShotInfo').mockResolvedValue(asShot);
  vi.spyOn(decoders, 'decodeViaNikonSDK').mockImplementation(async (_filePath, options = {}) => {
    renders.push(options);
    return Buffer.alloc(Math.round(1000 * (options.quality ?? 1)));
  });
});

const save = (given: Partial<NikonHlgHeifRequest> = {}) =>
  saveNikonHlgHeif(hostOn('darwin'), {
    runId: beginRun(),
    nefPath: out('card', 'hlg.nef'),
    savePath: out('a.heic'),
    editParams: {},
    geometry: {
      cropRect: { x: 0.1, y: 0, w: 0.5, h: 1 },
      baseRotation90: -1,
      rotation: 2,
      autoCropEnabled: false,
      outputWidth: 99.6,
      outputHeight: 0,
    },
    ...given,
  });

it.each<[SdkEditParams, decoders.NikonRenderOptions]>([
  [
    {},
    {
      format: 'heic',
      adl: 'off',
      cropX: 0.1,
      rotate90: 3,
      autoCrop: false,
      outputWidth: 100,
      outputHeight: 1,
    },
  ],
  [
    { fixedKelvin: 1999, exposure: 0, tint: 0, pcApplyLevel: 50 },
    { kelvin: undefined, expComp: undefined, tint: undefined, pcApplyLevel: undefined },
  ],
  [{ fixedKelvin: 2000 }, { kelvin: 2000, wb: 'auto' }],
  [{ luminanceNR: 50, sdkNoiseReduction: 'low' }, { nr: 3 }],
  [{ luminanceNR: 0, sdkNoiseReduction: 'low' }, { nr: 4 }],
  [
    { tint: -25, colorTone: 10, contrast: 150, clarity: -2.5 },
    { tint: -3, hue: 18, contrast: 3, clarity: -0.13 },
  ],
  [{ temperature: 50 }, { kelvin: 6078 }],
  [{ temperature: -50, fixedKelvin: 4000 }, { kelvin: 3579 }],
])('tells the SDK of %j as %j', async (editParams, options) => {
  await save({ editParams });
  expect(renders).toMatchObject([options]);
});

it('refuses a temperature that no white balance of the SDK shows', async () => {
  const refusal = { ok: false, error: 'HLG_HEIF_INCOMPATIBLE_EDITS' };
  expect(await save({ editParams: { temperature: 150, fixedKelvin: 9000 } })).toEqual(refusal);
  vi.mocked(decoders.getNikonAsShotInfo).mockResolvedValue(null);
  expect(await save({ editParams: { temperature: 5 } })).toEqual(refusal);
});

it('writes the best render that fits, and keeps the old file when none does', async () => {
  expect(await save({ quality: 0.94, targetBytes: 700 })).toMatchObject({ ok: true, size: 700 });
  answers.push('Replace');
  expect(await save({ targetBytes: 100 })).toMatchObject({ ok: false, size: 300 });
  expect(statSync(out('a.heic')).size).toBe(700);
});

it("hands over the camera's data in a private file, which is gone also after a failure", async () => {
  setRating(out('card', 'hlg.nef'), 3);
  let seen = { file: '', json: '', mode: 0 };
  vi.mocked(decoders.decodeViaNikonSDK).mockImplementation(
    async (_path, { exifJsonPath: file = '' } = {}) => {
      seen = { file, json: readFileSync(file, 'utf8'), mode: statSync(path.dirname(file)).mode };
      throw new Error('NIKON_RAW_NOT_SUPPORTED');
    },
  );
  expect(await save()).toEqual({ ok: false, error: 'Error: NIKON_RAW_NOT_SUPPORTED' });
  expect(JSON.parse(seen.json)).toMatchObject({
    rating: 3,
    iso: 400,
    aperture: 2.8,
    exposureTime: 0.004,
    focalLength35mm: 37,
    dateTime: '2024:05:01 10:20:30',
    subSecTime: '12',
    offsetTime: '+09:00',
    longitude: -33.5,
  });
  if (process.platform !== 'win32') expect(seen.mode & 0o077).toBe(0);
  expect(existsSync(seen.file)).toBe(false);
});

it('makes a HEIF of an HLG capture only, and on macOS only', async () => {
  const [plain, hlg] = [out('card', 'plain.nef'), out('card', 'hlg.nef')];
  writeFileSync(plain, 'raw data');
  expect(await save({ nefPath: plain })).toEqual({ ok: false, error: 'Not an HLG NEF' });
  expect(await renderWithSdk(hostOn('darwin'), plain, 'heic')).toMatchObject({
    sdkFormat: 'jpeg',
    isHLG: false,
  });
  expect(await renderWithSdk(hostOn('darwin'), hlg, 'heif')).toMatchObject({
    sdkFormat: 'heic',
    isHLG: true,
  });
  expect(await renderWithSdk(hostOn('win32'), hlg, 'heic')).toBeNull();
});

it.each([
  ['a.NRW', 'nikon-sdk', true],
  ['a.NRW', 'libraw', false],
  ['a.jpg', 'nikon-sdk', false],
] as const)("gives %s from %s the maker's colour profile: %s", async (name, sourceEngine, hasProfile) => {
  const profile = { colorSpace: 'srgb', profilePath: '', profileData: Buffer.from('the profile') } as const;
  vi.spyOn(decoders, 'getNikonOutputProfile').mockResolvedValue(profile);
  const picture = { data: await jpegOf('teal'), originalPath: original(out(name)), sourceEngine };
  expect((await prepareJpegExportBuffer(picture)).includes('the profile')).toBe(hasProfile);
});
