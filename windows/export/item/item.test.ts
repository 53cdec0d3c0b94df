/*
 * Follows a still through the steps of its export without a real window or SDK: the file name, the
 * output size, the plan with its engine and format, the HLG order to the SDK, the import into
 * Photos, and the loading of the source. `planOf` builds a plan from edit records, stored as JSON
 * as in a row. `exampleWindow` answers the calls to the bridge and records them, so a test can
 * also count requests or show that one was not made.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { DEFAULT_RAW_SETTINGS } from '../../../common/decoding/rawSettings.ts';
import { editOfRecords } from '../../../common/edit/edit.ts';
import type { EditEngine } from '../../../common/edit/engine.ts';
import { DEFAULT_EXPORT_SETTINGS, type ExportSettings } from '../../../common/export/exportSettings.ts';
import { rawFailureTexts } from '../../i18n/index.ts';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { detectSingleFileHdrKind, hdrLineOf } from '../dialog/hdrKind.ts';
import { hasHlgHeifIncompatibleEdits } from './hlg.ts';
import { resolveExportFileName } from './naming.ts';
import { saveNikonHlgHeif } from './nikonHlgHeif.ts';
import { computeExportOutputSize } from './outputSize.ts';
import { loadPictureAhead, takePicture } from './pictureAhead.ts';
import { planExport } from './plan.ts';
import { finishSave } from './savePicture.ts';
import { loadExportSource } from './source.ts';

// Without this, a `window`, `document` or `navigator` stubbed by one test would still stand in the
// next.
afterEach(() => vi.unstubAllGlobals());

const settingsWith = (given: Partial<ExportSettings>) => ({ ...DEFAULT_EXPORT_SETTINGS, ...given });

it.each<[string, Partial<ExportSettings>, string, string]>([
  ['/p/DSC_0001.NEF', {}, 'B&W / test  1', 'DSC_0001_B&W_test_1_edited.jpg'],
  ['C:\\p\\DSC_0001.NEF', { sameName: true, format: 'heif420' }, ' _ ', 'DSC_0001.heic'],
  ['/p/.hidden', {}, '', 'export_edited.jpg'],
  ['/p/A.B_frame_1.tif', { sameName: true }, 'x'.repeat(60), `A.B_frame_1_${'x'.repeat(48)}.jpg`],
])('names the export of %s', (path, settings, label, name) => {
  // A run of forbidden characters, spaces and underscores becomes one underscore, so 'B&W / test
  // 1' gives B&W_test_1, and ' _ ' is trimmed to nothing and adds no part. Only the last extension
  // is dropped, which leaves '.hidden' without a name and 'A.B_frame_1' whole. The label of 60
  // characters is cut to 48.
  expect(resolveExportFileName(path, settingsWith(settings), label).full).toBe(name);
});

it.each<[Partial<ExportSettings>, object, string]>([
  [{ resolution: '2mp' }, {}, '1732x1155'],
  [{ resolution: '2mp' }, { baseRotation90: 1 }, '1155x1732'],
  [{ resolution: '10mp' }, {}, '3873x2582'],
  [{ resolution: 'custom' }, {}, '3840x2560'],
  [{ resolution: 'custom' }, { cropRect: { x: 0, y: 0, w: 0.5, h: 0.5 } }, '3000x2000'],
  [{ resolution: 'custom' }, { cropRect: { x: 0, y: 0, w: 1, h: 0.00001 } }, '3840x1'],
  [{}, editOfRecords({ rotation: 5 }, { autoCropEnabled: true }), '5324x3549'],
  [{}, editOfRecords({ rotation: 5 }, { autoCropEnabled: false }), '6000x4000'],
])('gives 24 megapixels their size for %o (%#)', (settings, given, size) => {
  // `given` is spread last, so a case may replace single fields of the default edit or hand in a
  // whole one.
  const drawing = { ...editOfRecords(null, null), baseRotation90: 0, ...given };
  // A megapixel setting keeps the 3:2 shape: 1732 x 1155 is about 2 million pixels, and a quarter
  // turn swaps the sides. The custom size shrinks 6000 to 3840 but doesn't enlarge a crop of 3000
  // x 2000. A crop 0.00001 high would be 0.04 pixels, and still gets one.
  const output = computeExportOutputSize(drawing, { width: 6000, height: 4000 }, settingsWith(settings));
  expect(`${output.width}x${output.height}`).toBe(size);
});

interface Given {
  params?: object;
  /**
   * Holds more than the crop: the engine, the lens modes, the auto tone and the picture control
   * are stored in this record too.
   */
  crop?: object;
  metadata?: object;
  format?: ExportSettings['format'];
  /**
   * Becomes `developModeEnabled`, the switch for developing RAW files.
   */
  develops?: boolean;
  nikonSdk?: boolean;
  platform?: string;
}

function planOf(sourcePath: string, given: Given) {
  const { params = {}, crop = {}, metadata = {}, format = 'jpg', develops = true, nikonSdk = true } = given;
  // Must be stubbed before the plan is made, since the platform affects the format: on Win32 the
  // HLG case below falls back from HEIF to JPEG.
  vi.stubGlobal('navigator', { platform: given.platform ?? 'MacIntel' });
  const row = { paramsJson: JSON.stringify(params), cropJson: JSON.stringify(crop) };
  return planExport({ sourcePath, row, metadata }, settingsWith({ format }), {
    runId: 1,
    rawSettings: { ...DEFAULT_RAW_SETTINGS, developModeEnabled: develops },
    offers: { nikonSdk, appleRaw: false, nativeHeif: true },
  });
}

/**
 * An edit that was deliberately made on the embedded JPEG.
 */
const onJpeg = { engine: 'jpg', enginePinned: true };

it.each<[string, Given, EditEngine]>([
  ['a.nef', {}, 'nikon-sdk'],
  ['a.nef', { nikonSdk: false, crop: { engine: 'nikon-sdk' } }, 'libraw'],
  ['a.nef', { nikonSdk: false, crop: onJpeg }, 'libraw'],
  ['a.nef', { crop: onJpeg }, 'nikon-sdk'],
  ['a.nef', { crop: { engine: 'apple-raw' } }, 'nikon-sdk'],
  ['a.nef', { crop: { engine: 'libraw' }, develops: false }, 'libraw'],
  ['a.ARW', { develops: false }, 'libraw'],
  ['a.hif', {}, 'heif-native'],
  ['a.tif', { crop: { engine: 'libraw' } }, 'jpg'],
])('decodes %s with %j by %s', (path, given, engine) => {
  // A RAW file must not end on 'jpg', even when its edit is pinned there or developing is off: a
  // NEF goes to the SDK if that is offered, and otherwise to LibRaw. An engine that isn't offered
  // gives way, as 'apple-raw' does here. With developing off, a NEF still keeps the 'libraw' of
  // its edit. A TIFF is no RAW file, so a stored 'libraw' has no effect on it.
  expect(planOf(path, given).engine).toBe(engine);
});

it.each([
  ['{"exposure":', null],
  ['{}', '{"cropRect":'],
])('exports nothing in place of the unreadable edit %s %s', (paramsJson, cropJson) => {
  const still = { sourcePath: 'a.jpg', row: { paramsJson, cropJson }, metadata: null };
  const run = {
    runId: 1,
    rawSettings: DEFAULT_RAW_SETTINGS,
    offers: { nikonSdk: false, appleRaw: false, nativeHeif: false },
  };
  vi.stubGlobal('document', { documentElement: { lang: 'en' } });
  // Either record being cut off must throw. Falling back to a default edit would export a picture
  // without the user's changes.
  expect(() => planExport(still, settingsWith({}), run)).toThrow('cannot be read');
});

describe('an HLG still', () => {
  const hlg: Given = {
    metadata: { profile: 'HLG', resolution: '6048x4024', orientation: 8 },
    format: 'heif420',
  };
  // The whole vibrance of 10 comes from auto tone, on a manual base of 0. Taking the contribution
  // away leaves 10 - 10 = 0, so no adjustment of the user's own is left.
  const autoTone = { version: 2, enabled: true, contribution: { vibrance: 10 }, manualBase: { vibrance: 0 } };

  it.each<[string, Given, string, boolean]>([
    ['a.nef', {}, 'heif420', true],
    ['a.nef', { format: 'jpg' }, 'jpg', false],
    ['a.nef', { platform: 'Win32' }, 'jpg', false],
    ['a.nef', { nikonSdk: false }, 'heif420', false],
    ['a.nef', { crop: onJpeg, params: { exposure: 1 } }, 'heif420', false],
    ['a.hif', {}, 'heif420', false],
  ])('%s with %j becomes %s, by the SDK: %s', (path, given, format, isNikonHlgHeif) => {
    // Losing the SDK doesn't always lose the format: without it a NEF still becomes a HEIF, only
    // by another way.
    expect(planOf(path, { ...hlg, ...given })).toMatchObject({ settings: { format }, isNikonHlgHeif });
  });

  it.each<[Given, boolean]>([
    [{ params: { exposure: 1, rotation: 2 }, crop: { sdkLensProfileMode: 'off' } }, false],
    [{ params: { vibrance: 10 } }, true],
    [{ params: { vibrance: 10 }, crop: { autoTone } }, false],
    [{ crop: { lensfunEnabled: true } }, true],
    [{ crop: { lensfunCandidateKeyOverride: 'zoom' } }, true],
  ])('with the edit %j is too much for the SDK: %s', (given, isIncompatible) => {
    // `hasHlgHeifIncompatibleEdits` compares the stripped parameters by identity, so exposure and
    // rotation pass only if stripping returns the same object when it removes nothing. A lens mode
    // of 'off' counts as no correction.
    expect(hasHlgHeifIncompatibleEdits(planOf('a.nef', { ...hlg, ...given }).edit)).toBe(isIncompatible);
  });

  it('is ordered from the SDK at its upright size, without a decode', async () => {
    const { requests } = exampleWindow({ exportNikonHlgHeif: () => ({ ok: true, skipped: true }) });
    const crop = { cropRect: { x: 0, y: 0, w: 0.5, h: 1 }, pictureControl: 'hlg-flat' };
    await saveNikonHlgHeif(planOf('a.nef', { ...hlg, crop, params: { exposure: 1 } }), '/a.heic');
    const editParams = { exposure: 1, pictureControl: 'hlg-flat' };
    // Orientation 8 turns 6048 x 4024 into 4024 x 6048, and the crop keeps half the width, 2012.
    // The array must match in length, so a request to decode would fail the test. The picture
    // control moves from the crop record into the sliders.
    expect(requests).toMatchObject([
      ['exportNikonHlgHeif', { editParams, geometry: { outputWidth: 2012, outputHeight: 6048 } }],
    ]);
  });

  it.each<[string, EditEngine | undefined, string | null]>([
    ['a.nef', 'nikon-sdk', 'HLG NEF → 10bit HDR HEIF (BT.2100 HLG)'],
    ['a.nef', undefined, '→ 10bit SDR HEIF 4:2:0'],
    ['a.hif', 'heif-native', 'HEIF HLG → 10bit HDR HEIF 4:2:0'],
    ['a.jpg', 'jpg', null],
  ])('%s under %s is announced in the dialog', (path, engine, line) => {
    const kind = detectSingleFileHdrKind(path, { profile: 'HLG' }, editOfRecords(null, null), engine);
    // A kind of null means that there is nothing to announce, and passes through as it is.
    expect(kind && hdrLineOf(kind, 'heif420')).toBe(line);
  });
});

it('imports into Photos only a file that was written, under the name that it got', async () => {
  const { requests } = exampleWindow({ exportImportToPhotos: () => ({ ok: false, error: 'Not allowed' }) });
  const rest = [{ runId: 1, savePath: '/a.jpg' }, settingsWith({ target: 'photos-app' })] as const;
  expect(await finishSave({ ok: true, skipped: true }, ...rest)).toBe('skipped');
  await expect(finishSave({ ok: true, path: '/a_2.jpg', size: 1 }, ...rest)).rejects.toThrow('Not allowed');
  // One request in all: the skipped file asked for none, and the written one went by '/a_2.jpg',
  // not by the '/a.jpg' that was asked for. The refused import makes the export fail.
  expect(requests).toEqual([['exportImportToPhotos', '/a_2.jpg']]);
});

const PREVIEW = {
  ok: true,
  version: '1',
  sourceOrientation: 1,
  pixelsUpright: true,
  displayWidth: 9,
  displayHeight: 6,
} as const;

// The first two cases differ only in the stored resolution, so it alone decides whether a failed
// decode is reported as too large or as damaged.
it.each([
  ['70000x1000', PREVIEW, 'tooLarge'],
  ['7000x1000', PREVIEW, 'damaged'],
  ['7000x1000', { ok: false, failure: 'missing' }, 'notFound'],
] as const)('tells why a PNG of %s can not be read (%#)', async (resolution, preview, text) => {
  const plan = planOf('/p/a.png', { metadata: { resolution } });
  exampleWindow({ exportDecodeStillImage: () => null, preparePreview: () => preview });
  vi.stubGlobal('document', { documentElement: { lang: 'en' } });
  await expect(loadExportSource(plan)).rejects.toThrow(rawFailureTexts()[text]);
});

it.each<[string, Given, number]>([
  ['once when its picture has come ahead', {}, 1],
  ['again when its edit has changed since', { params: { exposure: 1 } }, 2],
])('decodes a still %s', async (_when, given, decodes) => {
  const { requests } = exampleWindow({
    editmodeCacheStats: () => ({ entries: 0, capacity: 2, approxBytes: 0 }),
    exportDecodeStillImage: () => null,
    preparePreview: () => PREVIEW,
  });
  vi.stubGlobal('document', { documentElement: { lang: 'en' } });
  // No picture can be decoded here, yet loading ahead must not throw. The failure shows only when
  // the picture is taken.
  await loadPictureAhead(planOf('a.png', {}));
  await expect(takePicture(planOf('a.png', given))).rejects.toThrow();
  // With the same edit the result from ahead is used, failure included, so the count stays at 1.
  // An exposure of 1 makes another plan, which needs a second decode.
  expect(requests.filter(([name]) => name === 'exportDecodeStillImage')).toHaveLength(decodes);
});
