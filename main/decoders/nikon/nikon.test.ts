/*
 * Runs the Nikon code from HLG detection through queries and decodes down to the worker process.
 * The tests ahead of the `describe` block do without a helper program; those inside it install a
 * fake one with `withStandIns` and judge by its recorded calls which requests reached it, how
 * often and with which flags. File names steer the fake: names with "hang", "crash" or
 * "unsupported" bring about the matching failure.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { DECODE_SUPERSEDED } from '../../../common/decoding/rawDecoding.ts';
import { setCachedEntry } from '../../store/index.ts';
import { seen } from '../../store/testing/exampleRecords.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { examplePage, fileNamed, withDecoding, withStandIns } from '../testing/decodingSetUp.ts';
import type { StandIns } from '../testing/standIns.ts';
import { decodeForWindow, prefetchDecode } from '../windowDecodes.ts';
import { detectNikonHLG } from './hlg.ts';
import { NikonWorker } from './nikonWorker.ts';
import { ensureNikonProfiles } from './profiles.ts';
import { getNikonAsShotInfo, getNikonPictureControlList } from './queries.ts';
import { decodeNikonRaw16, planNikonDecode } from './raw16.ts';
import { decodeViaNikonSDK } from './render.ts';
import { nikonSdkHelper, shutdownNikonWorker } from './sdkHelper.ts';

withDecoding();

it('does not call a file unsupported when the SDK is missing', async () => {
  const nef = fileNamed('a.nef');
  // Without a helper the request ends as `not-run`, for which `render` gives null even though
  // `reportErrors` is set. The plan turns that null into this general text, not into
  // NIKON_RAW_NOT_SUPPORTED.
  expect(await decodeNikonRaw16(nef)).toEqual({ ok: false, error: 'SDK raw16 decode returned null' });
  expect([await getNikonPictureControlList(nef), await getNikonAsShotInfo(nef)]).toEqual([[], null]);
});

// Each row holds a file name, the file's content, its cached metadata and the expected verdict.
// The 200,000 spaces push the mark just past the part of a NEF that is searched. The `.arw` row
// has the right mark but fails on its extension.
it.each([
  ['a.nef', 'Standard(HLG)', null, true],
  ['a.nef', `${' '.repeat(200_000)}(HLG)`, null, false],
  ['a.nef', '', { profile: 'HLG Flat' }, true],
  ['a.hif', '', { cameraMake: 'NIKON CORPORATION', colorTransfer: 'HLG (ARIB STD-B67)' }, true],
  [
    'a.hif',
    '',
    { cameraMake: 'NIKON CORPORATION', colorTransfer: 'HLG', firmware: 'Kivo Mediascope' },
    false,
  ],
  ['a.hif', 'NIKON HLG', { cameraMake: 'SONY', colorTransfer: 'HLG' }, false],
  ['a.arw', '(HLG)', null, false],
])('tells HLG captures: case %#', async (name, content, metadata, isHLG) => {
  const filePath = fileNamed(name, content);
  if (metadata) setCachedEntry(seen(filePath, { metadata: JSON.stringify(metadata) }));
  expect(await detectNikonHLG(filePath)).toBe(isHLG);
});

describe('with the SDK', () => {
  // A recorded decode holds the command at index 2, the source at 3, the target at 4 and the flags
  // from 5 on.
  const decodesOf = (sdk: StandIns) => sdk.calls().filter((call) => call[2] === 'decode');
  const namesDecodedBy = (sdk: StandIns) => decodesOf(sdk).map((call) => path.basename(call[3] ?? ''));

  it('passes every option in its place, runs equal requests once, and removes the output', async () => {
    const sdk = withStandIns('nikon-sdk-helper');
    const nef = fileNamed('a.nef');
    // The options stand in the reverse order of the flags expected below, so the order must come
    // from `renderFlagsOf` and not from the object. The zeros and the `false` must still appear,
    // as in `--nr 0`, `--crop-x 0` and `--auto-crop 0`.
    const options = {
      ...{ outputDeviceProfile: 'srgb', outputHeight: 2, outputWidth: 3, autoCrop: false, rotation: -1.5 },
      ...{ rotate90: 1, cropH: 0.4, cropW: 0.3, cropY: 0.2, cropX: 0, exifJsonPath: '/e.json', maxSize: 9 },
      ...{ quality: 0.8, nr: 0, dehaze: 1, adl: 'low', hue: 2, clarity: 3, sharpness: 4, shadow: 5 },
      ...{ highlight: 6, brightness: 7, saturation: 8, contrast: 9, pcApplyLevel: 50, pc: 'pop', tint: 1 },
      ...{ kelvin: 5000, wb: 'auto', expComp: 0.3, format: 'raw16' as const },
    };
    // Neither call passes a signal, so both get the same key and the second joins the render that
    // is still running.
    const [first, second] = await Promise.all([
      decodeViaNikonSDK(nef, options),
      decodeViaNikonSDK(nef, options),
    ]);
    // The expected length is 16 + 96 × 64 × 6 = 36,880 bytes. Both callers receive the very same
    // buffer, so neither may change it in place.
    expect([first?.length, second === first, decodesOf(sdk).length]).toEqual([16 + 96 * 64 * 6, true, 1]);

    const [source, target = '', ...flags] = decodesOf(sdk)[0]?.slice(3) ?? [];
    // The target is gone because `render` removes it once its bytes are read.
    expect([source, existsSync(target)]).toEqual([nef, false]);
    expect(target).toMatch(/kivo_nksdk_\d+_\w+\.raw16$/);
    expect(flags.join(' ')).toBe(
      '--output-color-space srgb --exp 0.3 --wb auto --kelvin 5000 --tint 1 --pc pop --pc-apply-level 50 ' +
        '--contrast 9 --saturation 8 --brightness 7 --highlight 6 --shadow 5 --sharpness 4 --clarity 3 --hue 2 ' +
        '--adl low --dehaze 1 --nr 0 --quality 0.8 --size 9 --exif-json /e.json --crop-x 0 --crop-y 0.2 ' +
        '--crop-w 0.3 --crop-h 0.4 --rotate90 1 --rotation -1.5 --auto-crop 0 --out-width 3 --out-height 2 ' +
        '--output-device-profile srgb',
    );
  });

  it('answers queries, names a file that it cannot open, and ends in order', async () => {
    const sdk = withStandIns('nikon-sdk-helper');
    const nef = fileNamed('unsupported.nef');
    // These are the numbers 1, 3, 8 and 101 in the table of `queries.ts`.
    expect(await getNikonPictureControlList(nef)).toEqual(['standard', 'vivid', 'auto', 'dream']);
    expect(await getNikonAsShotInfo(nef)).toMatchObject({
      asShotKelvin: 5200,
      minKelvin: 2500,
      maxKelvin: 10_000,
    });
    // Here the helper did run and reported an error, which `render` recognises by its text.
    expect(await decodeNikonRaw16(nef)).toEqual({ ok: false, error: 'NIKON_RAW_NOT_SUPPORTED' });
    await shutdownNikonWorker();
    expect(sdk.calls().at(-1)).toEqual(['nikon-sdk-helper', 'worker', 'shutdown']);
    const log = readFileSync(path.join(userDataFolder(), 'process-monitor.log'), 'utf8');
    // The `s` flag lets the pattern span lines, so it checks the order of the events and ignores
    // whatever is logged between them.
    expect(log).toMatch(/launch-request.*spawn.*ready.*stop-request.*exit.*stop-complete/s);
  });

  it("lets the export find the editor's decode, and the editor its prefetch", async () => {
    const sdk = withStandIns('nikon-sdk-helper');
    const [page, nef] = [examplePage(), fileNamed('a.nef', '(HLG)')];
    // The prefetch asks for 99 kelvin, yet the single decode recorded at the end has no `--kelvin`
    // flag and serves requests without one. Such a value must therefore leave the key unchanged.
    await prefetchDecode(page, 'editor', {
      engine: 'nikon-sdk',
      filePath: nef,
      options: { fixedKelvin: 99 },
    });
    expect(await decodeForWindow(page, planNikonDecode(nef), true)).toMatchObject({ ok: true, isHLG: true });
    // Writing out the defaults must give the same key as leaving them out, or the export would
    // decode the file again.
    const spelledOut = { pictureControl: 'asshot', activeDLighting: 'off', sdkNoiseReduction: 'asshot' };
    expect(await decodeNikonRaw16(nef, spelledOut)).toMatchObject({ ok: true, width: 96, isHLG: true });
    // One call answers all three requests. As the file is an HLG capture,
    // `--output-device-profile` is absent.
    expect(decodesOf(sdk).map((call) => call.slice(5))).toEqual([
      ['--output-color-space', 'srgb', '--adl', 'off'],
    ]);
  });

  it("ends the editor's older decode, but neither an export's nor another window's", async () => {
    const sdk = withStandIns('nikon-sdk-helper');
    const page = examplePage();
    const show = (name: string, asker = page) =>
      decodeForWindow(asker, planNikonDecode(fileNamed(name)), true);
    const older = show('hang-1.nef');
    // The older decode must have reached the helper first. If it were still waiting, it would just
    // be dropped from the queue, and ending a running one would go untested.
    await expect.poll(() => namesDecodedBy(sdk)).toEqual(['hang-1.nef']);
    // This call has no signal, so a newer request has no means to cancel it.
    const exported = decodeViaNikonSDK(fileNamed('hang-2.nef'), { format: 'raw16' });
    const [newer, elsewhere] = [show('b.nef'), show('c.nef', examplePage())];
    expect(await older).toEqual({ ok: false, error: DECODE_SUPERSEDED });

    await expect.poll(() => namesDecodedBy(sdk)).toContain('hang-2.nef');
    // This may supersede `newer`, which belongs to the same page. That is why the outcome of
    // `newer` is awaited but not checked.
    const newest = show('d.nef');
    // The appearance of this file lets the hanging export finish, and with it the jobs queued
    // behind it.
    fileNamed('hang-2.nef.go');
    expect(await Promise.all([elsewhere, newest])).toMatchObject([{ ok: true }, { ok: true }]);
    expect(await exported).not.toBeNull();
    await newer;
    // One entry for each name shows that the export was not started a second time after the older
    // decode was ended.
    expect(namesDecodedBy(sdk).filter((name) => name.startsWith('hang'))).toEqual([
      'hang-1.nef',
      'hang-2.nef',
    ]);
  });

  it('ends a worker that takes too long, and starts no fourth after three crashes', async () => {
    const sdk = withStandIns('nikon-sdk-helper');
    // A worker of its own keeps the crashes counted here away from the one that the other tests
    // share.
    const worker = new NikonWorker();
    const decode = (name: string, timeoutMs = 20_000) =>
      worker.request(nikonSdkHelper() ?? '', { command: 'decode', args: [name], timeoutMs });
    // The jobs run one after another. The first is killed after 50 ms, which must not count as a
    // crash; the next three each crash a new process. The fifth finds the count at 3 and fails
    // without a launch, which makes 1 + 3 launches for five answers.
    const answers = [decode('hang', 50), decode('crash'), decode('crash'), decode('crash'), decode('crash')];
    expect(await Promise.all(answers)).toEqual(Array(5).fill({ status: 'failed' }));
    expect(sdk.calls().filter((call) => call[1] === '--worker')).toHaveLength(1 + 3);
  });

  it('makes up for a crashed worker with a run of its own', async () => {
    withStandIns('nikon-sdk-helper');
    // The request to the worker fails, so this success has to come from a separate run of the
    // helper.
    expect(await decodeNikonRaw16(fileNamed('crash.nef'))).toMatchObject({ ok: true });
  });

  it('installs the missing colour profiles on macOS', async () => {
    withStandIns('nikon-sdk-helper');
    const bundled = path.join(userDataFolder(), 'programs', 'Profiles');
    const system = path.join(userDataFolder(), 'system');
    for (const folder of [bundled, system]) mkdirSync(folder);
    for (const name of ['NKsRGB.icm', 'a.nlc', 'notes.txt']) writeFileSync(path.join(bundled, name), 'ours');
    writeFileSync(path.join(system, 'a.nlc'), 'theirs');
    // Platform and folder are passed in, so the macOS branch runs on any system. NKsRGB.icm must
    // be missing from the system folder, or the function would return at once. The existing
    // `a.nlc` has to keep its content, and `notes.txt` is left out for its extension.
    await ensureNikonProfiles('darwin', system);
    expect(readdirSync(system).sort()).toEqual(['NKsRGB.icm', 'a.nlc']);
    expect(readFileSync(path.join(system, 'a.nlc'), 'utf8')).toBe('theirs');
  });
});
