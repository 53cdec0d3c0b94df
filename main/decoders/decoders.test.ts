/*
 * Runs the decoders through the queue and cache that they share, from plan to pixels. Our own
 * developer gets synthetic DNG files, and HEIF and TIFF are read from real pictures. For the
 * native helpers, `withStandIns` sets up programs whose `calls` list the arguments they were
 * given, which shows what was run and how often. The tests depend on `fileNamed` for their input
 * files.
 */
import { existsSync, utimesSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import type { RawDeveloperOptions } from '../../common/decoding/rawDecoding.ts';
import { editVariantDisplayPath } from '../../common/edit/editVariant.ts';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { syntheticDng } from '../../common/testing/syntheticDng.ts';
import { createEditVariant, raw16SessionCache, setCachedEntry } from '../store/index.ts';
import { seen } from '../store/testing/exampleRecords.ts';
import { planAppleRawDecode, probeAppleRaw } from './apple/appleRaw.ts';
import { decode } from './decode.ts';
import { decodeImageFileToKvr16 } from './heif/decodeImageFileToKvr16.ts';
import { planHeifDecode } from './heif/planHeifDecode.ts';
import { buildKvr16Buffer, parseNikonSDKRaw16 } from './kvr16.ts';
import { nativeDeveloperFor, warmRawDevCpuProbe } from './rawDeveloper/builds.ts';
import { developForViewing } from './rawDeveloper/developForViewing.ts';
import { planDevelopment } from './rawDeveloper/planDevelopment.ts';
import { changeRawSettings, storeCameraMatch } from './storedSettings.ts';
import { examplePage, fileNamed, withDecoding, withStandIns } from './testing/decodingSetUp.ts';
import { cancelDecode, decodeForWindow, prefetchDecode } from './windowDecodes.ts';

withDecoding();

/**
 * A failed plan passes through `decode` unchanged, so errors of the plan and of the run can be
 * checked in the same way.
 */
const develop = async (filePath: string, options?: RawDeveloperOptions) =>
  decode(await planDevelopment(filePath, options), 'waited-for');
const plain = (background: string) => sharp({ create: { width: 160, height: 120, channels: 3, background } });
const match = { ev: 9, red: 1, green: 1, blue: 1, shadowEv: 0, highlightEv: 0 };

// Two pixels of three samples with two bytes each need 12 bytes. The buffer without width has the
// right length, namely none, so the width itself has to be checked.
it.each([
  ['one byte too few', buildKvr16Buffer(2, 1, new Uint8Array(11))],
  ['no width', buildKvr16Buffer(0, 1, new Uint8Array())],
  ['another magic', buildKvr16Buffer(2, 1, new Uint8Array(12)).fill('X', 0, 1)],
])('refuses a KVR16 buffer with %s', (_fault, buffer) => {
  expect(parseNikonSDKRaw16(buffer)).toBeNull();
});

describe('our raw developer', () => {
  it("answers with the pixels, and with the match that was measured for one of the file's variants", async () => {
    const filePath = fileNamed('a.dng', syntheticDng({ width: 96, height: 64, orientation: 6 }));
    const first = await develop(filePath);
    // Orientation 6 is a quarter turn, so 96 × 64 becomes 64 × 96.
    expect(first).toMatchObject({
      width: 64,
      height: 96,
      engine: 'dng-sdk',
      cameraCrop: null,
      cameraMatch: null,
    });
    if (!first.ok) return;

    setCachedEntry(seen(filePath));
    const variantPath = editVariantDisplayPath(createEditVariant(filePath).variantId);
    // Stored by the variant's path and found below by the file's own: they share one match.
    expect(storeCameraMatch(variantPath, first.cameraMatchKey, match)).toBe(true);
    // `||` gives false only if both calls do, so the empty key and the incomplete match are each
    // refused.
    expect(storeCameraMatch(filePath, '', match) || storeCameraMatch(filePath, 'key', {})).toBe(false);
    // The exposure of 9 comes back as 1: it is limited on the way.
    expect(await develop(filePath)).toMatchObject({ cameraMatch: { version: 3, ev: 1 } });
    expect(await develop(filePath, { librawAutoEvEnabled: false })).toMatchObject({ cameraMatch: null });
  });

  // The picture has brightness 0 in both cases. A grey preview is about 0.5, further off than the
  // tolerance of 0.15, so the decode must have gone wrong. A black preview confirms the shot.
  it.each([
    ['grey', false],
    ['black', true],
  ])('takes a black picture for a success only if the preview agrees: %s', async (colour, ok) => {
    const preview = await plain(colour).jpeg().toBuffer();
    const file = syntheticDng({ width: 96, height: 64, scene: () => [0, 0, 0], preview });
    expect(await develop(fileNamed('a.dng', file))).toMatchObject({ ok });
  });

  it('makes a picture with gaps to look at, but none to edit', async () => {
    // `fill` overwrites the bytes from 8192 up to 16,383 and returns the same buffer.
    const file = syntheticDng({ width: 96, height: 128, blackLevel: 512 }).fill(0, 8192, 16_384);
    const filePath = fileNamed('a.dng', file);
    expect(await develop(filePath)).toEqual({ ok: false, error: 'DNG_SDK_DECODE_FAILED' });
    expect(await developForViewing(filePath, 100)).toMatchObject({ ok: true, hasGaps: true });
  });

  it('says why it made no picture', async () => {
    expect(await develop(fileNamed('a.dng'))).toEqual({ ok: false, error: 'DNG_SDK_INVALID_DNG' });
    expect(await develop('/gone/a.dng')).toEqual({ ok: false, error: 'raw-dev helper decode failed' });
    // No such file is made here, yet the error differs from that of the missing DNG: the extension
    // is refused first.
    expect(await develop('/a.jpg')).toEqual({
      ok: false,
      error: 'unsupported RAW extension for raw-dev helper',
    });
  });
});

describe('a native raw developer', () => {
  it('gets the stored settings and the overrides, and runs again only when they change', async () => {
    const native = withStandIns('Kivoma-RawDev');
    const filePath = fileNamed('a.arw');
    changeRawSettings({ librawFbddNr: 'full', librawBayerDemosaic: 'dcb' });
    // A null override leaves the stored "dcb" in force, as the calls below show.
    const overrides = { librawBayerDemosaic: null, librawHighlightMode: 'rebuild-5' } as const;
    expect(await develop(filePath, overrides)).toMatchObject({
      ok: true,
      cameraCrop: null,
      cfaPattern: null,
    });
    await develop(filePath, overrides);
    await develop(filePath);
    // Three decodes make two calls, since the second finds its picture in the cache. The first
    // three items of a call are cut off, which leaves the settings.
    expect(native.calls().map((call) => call.slice(3).join(' '))).toEqual([
      '--demosaic dcb --xtrans-passes 3 --fbdd 2 --highlight 5',
      '--demosaic dcb --xtrans-passes 3 --fbdd 2 --highlight 0',
    ]);
  });

  it('is ended with its request, and the next decode works', async () => {
    const native = withStandIns('Kivoma-RawDev');
    const page = examplePage();
    const hanging = decodeForWindow(page, planDevelopment(fileNamed('hang.arw')), true);
    // Waits until the helper has been called, so that the cancelling meets a running program and
    // not a job still on its way.
    await expect.poll(native.calls).toHaveLength(1);
    cancelDecode(page);
    expect(await hanging).toMatchObject({ ok: false });
    // The third item is the output path, whose folder must go even after an abort. Were there no
    // call, `dirname('')` would give ".", which exists, and the check would fail as it should.
    await expect.poll(() => existsSync(path.dirname(native.calls()[0]?.[2] ?? ''))).toBe(false);
    expect(await develop(fileNamed('unsupported.arw'))).toEqual({
      ok: false,
      error: 'raw-dev helper decode failed',
    });
    expect(await develop(fileNamed('a.arw'))).toMatchObject({ ok: true });
  });

  it('prefetches nothing into a cache of one picture', async () => {
    const native = withStandIns('Kivoma-RawDev');
    raw16SessionCache.setCapacity(1);
    await prefetchDecode(examplePage(), 'editor', { engine: 'libraw', filePath: fileNamed('a.arw') });
    // Comes before the check, because a failure there would otherwise leave the shared cache at
    // one picture.
    raw16SessionCache.setCapacity(3);
    expect(native.calls()).toEqual([]);
  });

  it('is chosen by processor and kind of file on Windows', async () => {
    withStandIns('Kivoma-RawDev', 'Kivoma-RawDev-avx2');
    // Null means that no native build is used, and shows up as "ours". Taking `name` drops an
    // ending such as ".exe".
    const build = (filePath: string) => path.parse(nativeDeveloperFor(filePath, 'win32') ?? 'ours').name;
    // Until the processor has been probed, the plain build is the answer.
    expect(build('a.arw')).toBe('Kivoma-RawDev');
    await expect
      .poll(() => warmRawDevCpuProbe('win32').then(() => build('a.arw')))
      .toBe('Kivoma-RawDev-avx2');
    expect(build('a.dng')).toBe('ours');
    // The variable counts even after the probe has found AVX2, so it must be read anew for each
    // choice.
    vi.stubEnv('KIVOMA_RAWDEV_DISABLE_AVX2', '1');
    expect(build('a.arw')).toBe('Kivoma-RawDev');
    vi.unstubAllEnvs();
  });
});

it('decodes with Apple RAW, within the ranges, and refuses a black result', async () => {
  const filePath = fileNamed('a.nef');
  // Has to come before the helper is set up: without one, a probe answers null and doesn't throw.
  expect(await probeAppleRaw(filePath)).toBeNull();
  const apple = withStandIns('Kivoma-AppleRaw');
  const plan = await planAppleRawDecode(filePath, { detailAmount: 7, boostAmount: Number.NaN });
  const appleRaw = { selectedDecoderVersion: '8', sharpnessSupported: true, detailSupported: false };
  expect(await decode(plan, 'editor')).toMatchObject({
    engine: 'apple-raw',
    raw16LinearInput: false,
    appleRaw,
  });
  // The helper's arguments begin at index 1 with input, output and `--options`, so index 4 is the
  // JSON.
  expect(JSON.parse(apple.calls()[0]?.[4] ?? '')).toMatchObject({ detailAmount: 3, boostAmount: null });
  expect(await probeAppleRaw(filePath)).toMatchObject(appleRaw);
  expect(await decode(await planAppleRawDecode(fileNamed('black.nef')), 'editor')).toEqual({
    ok: false,
    error: 'Apple RAW decode failed',
  });
});

// Skipped where the folder of sample files is missing.
it.skipIf(!existsSync(sampleMedia()))('decodes HEIF files', async () => {
  const decodeHeif = async (filePath: string) => decode(await planHeifDecode(filePath), 'editor');
  expect(await decodeHeif(sampleMedia('heif', 'constructed-10bit-422.heic'))).toMatchObject({
    width: 1500,
    isHLG: false,
  });
  expect(await decodeHeif(fileNamed('a.hif'))).toEqual({ ok: false, error: 'HEIF native decode failed' });
});

it('takes a HEIF file for another one when it was turned and has kept its time', async () => {
  const keyOf = async (content: string) => {
    const filePath = fileNamed('a.heic', content);
    // Name and time are the same for both contents, so the key has to take in something else of
    // the file.
    utimesSync(filePath, 1, 1);
    const plan = await planHeifDecode(filePath);
    return plan.ok && plan.key;
  };
  // If both plans failed, `false` would be compared with `false`, and the test would fail too.
  expect(await keyOf('turned')).not.toEqual(await keyOf('as it was'));
});

it('reads a 16-bit TIFF without changing its samples', async () => {
  const samples = Uint16Array.of(1, 30_000, 65_535);
  // `rgb16` keeps sharp from writing 8 bits per sample, in which a value of 1 would be lost.
  const tiff = sharp(samples, { raw: { width: 1, height: 1, channels: 3 } }).toColourspace('rgb16');
  const decoded = await decodeImageFileToKvr16(
    fileNamed('a.tif', await tiff.tiff({ compression: 'none' }).toBuffer()),
  );
  // Compares bytes, not numbers: 30,000 is 0x7530 and is stored as 30 75, low byte first, on a
  // little-endian processor.
  expect(decoded?.image.pixelData).toEqual(Buffer.from(samples.buffer));
});
