import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import type { HeifSaveRequest } from '../../../common/export/exportFile.ts';
import { bytesOf, readHeif } from '../../containers/index.ts';
import { decodeHeifForEditing, parseNikonSDKRaw16 } from '../../decoders/index.ts';
import { realProgramSystem, setProgramSystem } from '../../programs/index.ts';
import { setRating } from '../../store/index.ts';
import { beginRun } from '../exportRun.ts';
import {
  answers,
  exportedNames,
  hasExiftool,
  hostOn,
  original,
  out,
  tagsOf,
  withExportFolder,
} from '../testing/exampleExports.ts';
import { probeHeifNativeSupport } from './encodeHeif.ts';
import { saveKvr16HeifPayload } from './saveHeif.ts';
import { encodeWithinTarget } from './sizeSearch.ts';

withExportFolder();

const ORANGE = [60_000, 30_000, 5_000];
const BLUE = [3_000, 12_000, 50_000];

/** Orange above, blue below. */
function picture(width: number, height: number) {
  const samples = new Uint16Array(width * height * 3);
  for (let pixel = 0; pixel < width * height; pixel++)
    samples.set(pixel < width * Math.floor(height / 2) ? ORANGE : BLUE, pixel * 3);
  return { width, height, pixelData: new Uint8Array(samples.buffer) };
}

const save = (given: Partial<HeifSaveRequest>, platform: NodeJS.Platform = 'darwin') =>
  saveKvr16HeifPayload(hostOn(platform), {
    runId: beginRun(),
    savePath: out('a.heic'),
    colorMode: 'sdr',
    ...picture(10, 10),
    ...given,
  });

it.each([
  ['420', 'sdr', 96, 64, 1, 13],
  ['420', 'hlg', 97, 65, 1, 18],
  ['422', 'sdr', 30, 67, 2, 13],
  ['422', 'hlg', 96, 64, 2, 18],
] as const)(
  'libheif reads %s %s of %d x %d as it was rendered',
  async (chromaSubsampling, colorMode, width, height, chroma, transfer) => {
    expect(await save({ chromaSubsampling, colorMode, ...picture(width, height) })).toMatchObject({
      ok: true,
    });
    expect(readHeif(bytesOf(readFileSync(out('a.heic'))))).toMatchObject({
      coding: { chroma, lumaBits: 10, chromaBits: 10 },
      colour: { transfer },
    });

    const decoded = await decodeHeifForEditing(out('a.heic'));
    const image = decoded.ok ? parseNikonSDKRaw16(decoded.kvr16) : null;
    expect(image).toMatchObject({ width, height });
    const samples = new Uint16Array(new Uint8Array(image?.pixelData ?? []).buffer);
    const corners = [...samples.subarray(0, 3), ...samples.subarray(-3)];
    const errors = [...ORANGE, ...BLUE].map((sample, index) => Math.abs(sample - (corners[index] ?? 0)));
    expect(Math.max(...errors)).toBeLessThan(65_535 / 100);
  },
);

it.skipIf(!hasExiftool)("carries the camera's data and the stars, and is known as ours later", async () => {
  const originalPath = original(out('a.nef'));
  setRating(originalPath, 4);
  await save({ originalPath });
  const tags = { Validate: '0 0 0', Model: 'NIKON Z 8', GPSLatitude: 35.6586, Orientation: 1, Rating: 4 };
  expect(tagsOf(readFileSync(out('a.heic')))).toMatchObject(tags);

  const runId = beginRun();
  await save({ savePath: out('b.heic') });
  answers.push('Replace All');
  await save({ runId, savePath: out('b.heic') });
  expect(await save({ runId, originalPath })).toMatchObject({ ok: true, path: out('a.heic') });
});

it('refuses other platforms, and pixels that are not all there', async () => {
  expect(await save({}, 'win32')).toEqual({ ok: false, error: 'HEIF export is available on macOS only' });
  expect(await save({ pixelData: new Uint8Array(599) })).toEqual({
    ok: false,
    error: 'KVR16 HEIF pixel size mismatch: expected 600, got 599',
  });
  expect(exportedNames()).toEqual([]);
});

it('is offered on macOS while ffmpeg can encode it', async () => {
  expect(await probeHeifNativeSupport(hostOn('darwin'))).toEqual({ supported: true, supports422: true });
  expect(await probeHeifNativeSupport(hostOn('linux'))).toMatchObject({ supported: false });
  setProgramSystem({ ...realProgramSystem, isProgram: () => false });
  expect(await probeHeifNativeSupport(hostOn('darwin'))).toMatchObject({
    supported: false,
    error: expect.stringContaining('ffmpeg'),
  });
});

describe('the search for a size', () => {
  /** A quality of 0.5 takes half a megabyte. */
  async function search(ceiling: number, targetBytes: number) {
    let runs = 0;
    const result = await encodeWithinTarget(ceiling, targetBytes, async (quality) => {
      runs++;
      return { ok: true, data: Buffer.alloc(Math.round(quality * 1_000_000)) };
    });
    return { runs, outcome: result.ok ? result.data.length : result.error };
  }

  it.each([
    [0.9, 900_000, 1, 900_000],
    [0.1, 900_000, 1, 300_000],
    [0.94, 700_000, 7, 700_000],
    [0.94, 305_000, 8, 300_000],
    [0.94, 200_000, 8, 'Could not fit HEIF under 0.2 MB. Smallest candidate was 0.3 MB.'],
  ])('from %d for %d bytes takes %d runs', async (ceiling, targetBytes, runs, outcome) => {
    expect(await search(ceiling, targetBytes)).toEqual({ runs, outcome });
  });
});
