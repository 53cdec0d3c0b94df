/*
 * Sends edits through the stored form and back, and checks what survives, what counts as an edit
 * and which rows may be deleted. Most cases start from loose records or JSON texts, since rows of
 * earlier, newer and damaged kinds have to be read too. The facts about the still matter as much
 * as the edit: the same settings are stored differently for another engine, file kind or picture
 * shape. Tests change single facts of one NEF at rest to show this.
 */
import { describe, expect, it } from 'vitest';
import { DEFAULT_RAW_SETTINGS } from '../decoding/rawSettings.ts';
import { DEFAULT_CROP } from './crop.ts';
import type { CropState } from './cropState.ts';
import { DEFAULT_EDIT, editOfRecords, editOfRow, editsEqual, editToDraw, isReadableRow } from './edit.ts';
import {
  createPayload,
  cropStateOf,
  isEdited,
  isLegacyDefaultLikeEditRow,
  payloadOf,
  type StillFacts,
  withoutCameraTurns,
} from './storedEdit.ts';

const NEF: StillFacts = {
  sourcePath: '/p/a.nef',
  rawSettings: DEFAULT_RAW_SETTINGS,
  offers: { nikonSdk: true, appleRaw: true, nativeHeif: true },
  size: { w: 6000, h: 4000 },
  isHlg: false,
};
const PORTRAIT: StillFacts = { ...NEF, size: { w: 4000, h: 6000 } };
const HALF = { x: 0.25, y: 0.25, w: 0.5, h: 0.5 };
/**
 * After the leading -2 come x and y in pairs. The half in 120.5 shows that knots are stored
 * without rounding.
 */
const CURVE = [-2, 0, 0, 100, 120.5, 255, 255];
const REGION = { id: '1', maskPng: 'AAAA', referenceRect: HALF, committed: true };
const LAYER = { contribution: {}, manualBase: {} };

/**
 * The order counts here, because the test compares the list from `Object.keys` as an array. Moving
 * a line in `cropStateOf` breaks it even if no value changes.
 */
const STORED_KEYS =
  `cropRect sourceCropRect autoCropEnabled cropPreset cropOrientation baseRotation90 baseRotationDelta90
  cropCustomEnabled cropCustomW cropCustomH toneCurveEnabled toneCurvePoints toneCurveRgbPoints toneCurveChannels
  sdkExposure sdkTemperature sdkTint sdkOverlapOnly pictureControl activeDLighting sdkNoiseReduction pcApplyLevel
  appleRawLuminanceNoiseReduction appleRawColorNoiseReduction appleRawFilters sdkLensProfileMode librawDistortionMode
  librawVignetteMode lensfunCandidateKeyOverride engine enginePinned brushRepair librawBayerDemosaic librawXtransPasses
  librawFbddNr librawHighlightMode librawAutoEvEnabled cameraMatchAmount autoTone`.split(/\s+/);

it('writes its keys in their stored order, and the same texts again after reading them', () => {
  // `sourceCropRect` has to be set for the full list of keys: without a camera crop it is
  // undefined, and `JSON.stringify` leaves such a key out.
  const cropState = {
    cropRect: HALF,
    sourceCropRect: HALF,
    baseRotationDelta90: 3,
    toneCurveEnabled: true,
    toneCurvePoints: CURVE,
    appleRawFilters: { boost: 20 },
    sdkLensProfileMode: 'vignette',
    brushRepair: { regions: [REGION], brushRadiusPx: 30 },
    autoTone: LAYER,
  };
  // A key that this version doesn't know is spread in after the known ones, so it comes last in
  // the stored text and isn't lost on saving.
  const ofNewerVersion = { ...cropState, defringe: [2] };
  const payload = payloadOf(editOfRecords({ exposure: 7, fromElsewhere: [1] }, ofNewerVersion), PORTRAIT);
  expect(Object.keys(JSON.parse(payload.cropJson ?? ''))).toEqual([...STORED_KEYS, 'defringe']);
  expect(JSON.parse(payload.cropJson ?? '')).toMatchObject(ofNewerVersion);
  expect(JSON.parse(payload.paramsJson)).toMatchObject({ exposure: 7, cropSize: 100, fromElsewhere: [1] });
  // Compares the texts themselves, so that reading an edit and saving it again leaves the row
  // unchanged.
  expect(payloadOf(editOfRow(payload), PORTRAIT)).toEqual(payload);
});

describe.each<[string, params: Record<string, unknown>, cropState: object, isAnEdit: boolean]>([
  ['nothing', {}, {}, false],
  ['the default engine', {}, { engine: 'nikon-sdk' }, false],
  ['curves that are off', {}, { toneCurvePoints: CURVE, toneCurveEnabled: false }, false],
  [
    'a brush size alone',
    {},
    { brushRepair: { regions: [{ id: '1', maskPng: '' }], brushRadiusPx: 9 } },
    false,
  ],
  ['the usual way of decoding', {}, { librawHighlightMode: 'clip' }, false],
  ['a crop tool that was left open in an early version', {}, { cropEnabled: true }, false],
  ['what a newer version stores without a change', { grain: 0 }, { film: null }, false],
  ['a slider', { exposure: 0.01 }, {}, true],
  ['a slider of a newer version', { grain: 40 }, {}, true],
  ['a look of a newer version', { film: { name: 'warm' } }, {}, true],
  ['a switch of a newer version', {}, { defringe: false }, true],
  ['a fixed white balance', { fixedKelvin: 5500 }, {}, true],
  ['a crop', {}, { cropRect: HALF }, true],
  ['a turn', {}, { baseRotationDelta90: 1 }, true],
  ['a portrait frame', {}, { cropOrientation: 'portrait' }, true],
  ['no auto crop', {}, { autoCropEnabled: false }, true],
  ['curves', {}, { toneCurveEnabled: true }, true],
  ['a look', {}, { pictureControl: 'vivid' }, true],
  ['a look among the sliders', { pictureControl: 'vivid' }, {}, true],
  ['a strength of 0', {}, { pcApplyLevel: 0 }, true],
  ['an Apple RAW filter', {}, { appleRawFilters: { boost: 99 } }, true],
  ['lens correction switched off', {}, { sdkLensProfileMode: 'off' }, true],
  ['a brush stroke', {}, { brushRepair: { regions: [REGION] } }, true],
  ['a pinned engine', {}, { engine: 'libraw', enginePinned: true }, true],
  ['another way of decoding', {}, { librawXtransPasses: 1 }, true],
  ['camera match switched on', {}, { librawAutoEvEnabled: true }, true],
  ['an amount of camera match', {}, { cameraMatchAmount: 100 }, true],
  ['an auto tone', {}, { autoTone: LAYER }, true],
])('%s', (_what, params, cropState, isAnEdit) => {
  // The full crop is there because a row without a `cropRect` is never taken for an empty one. A
  // case with a crop of its own replaces it.
  const row = createPayload(params, { cropRect: DEFAULT_CROP, ...cropState });

  it(`is ${isAnEdit ? 'an' : 'no'} edit to the editor and to whoever clears empty rows`, () => {
    expect(isEdited(editOfRow(row), NEF)).toBe(isAnEdit);
    expect(isLegacyDefaultLikeEditRow(row, DEFAULT_RAW_SETTINGS)).toBe(!isAnEdit);
    // The row is judged once more after it was read and saved, when defaults are written out in
    // full. Those must not turn an empty row into an edit, nor may saving hide a real one.
    expect(isLegacyDefaultLikeEditRow(payloadOf(editOfRow(row), NEF), DEFAULT_RAW_SETTINGS)).toBe(!isAnEdit);
  });
});

it.each([
  ['{}', null],
  ['{}', '{}'],
  ['{}', '{"cropRect":'],
  ['[]', '{"cropRect":{}}'],
  ['{}', '{"cropRect":{},"librawFbddNr":"off"}'],
  ['{}', '{"cropRect":{},"librawVignetteMode":"newer"}'],
  ['{}', '{"cropRect":{},"librawHighlightMode":"newer"}'],
  ['{}', '{"cropRect":{},"lensfunEnabled":true}'],
])('keeps the row %s %s, of which it is not sure', (paramsJson, cropJson) => {
  // Doubt has to end in false, as true would allow the row to be deleted. Without the user's
  // decoding defaults even a stored "off" counts as a choice, because it is compared with
  // undefined.
  expect(isLegacyDefaultLikeEditRow({ paramsJson, cropJson }, null)).toBe(false);
});

it('counts neither the frame of a portrait picture nor the crop of the camera as an edit', () => {
  expect(isEdited(DEFAULT_EDIT, PORTRAIT)).toBe(false);
  // Saving fills in the orientation that the picture has by itself. The row then says portrait,
  // which is no edit only as long as the size of the picture says so too.
  const payload = payloadOf(DEFAULT_EDIT, PORTRAIT);
  expect(editOfRow(payload).cropOrientation).toBe('portrait');
  expect(isEdited(editOfRow(payload), PORTRAIT)).toBe(false);
  // With a camera crop, `cropSize` merely reflects that crop and is left out of the comparison.
  // The same 50 without a camera crop is the user's own, as the next case shows.
  expect(isEdited(editOfRecords({ cropSize: 50 }, { cropRect: HALF, sourceCropRect: HALF }), NEF)).toBe(
    false,
  );
  expect(isEdited(editOfRecords({ cropSize: 50 }, {}), NEF)).toBe(true);
});

it('keeps the turn of an old record, however often it is saved', () => {
  // The old single number is read as the user's turns and then written under both keys. A second
  // save therefore finds the newer key and adds nothing to the turn.
  const saved = editOfRow(payloadOf(editOfRecords({}, { baseRotation90: 1 }), PORTRAIT));
  expect(cropStateOf(saved, PORTRAIT)).toMatchObject({ baseRotation90: 1, baseRotationDelta90: 1 });
});

it.each<[turned: string, cropState: CropState, orientation: number | null, turns: number]>([
  ['by the camera alone', { baseRotation90: 1 }, 6, 0],
  ['by the camera and the user', { baseRotation90: 0 }, 8, 1],
  ['by the user alone', { baseRotation90: 3 }, 1, 3],
  ['in an edit of today', { baseRotation90: 1, baseRotationDelta90: 1 }, 6, 1],
  ['before anything is known of the file', { baseRotation90: 1 }, null, 1],
])('keeps a portrait upright that was turned %s', (_turned, cropState, orientation, turns) => {
  // Orientation 6 stands for one quarter turn by the camera and 8 for three. So 1 - 1 leaves 0
  // turns to the user, and 0 - 3 = -3 wraps around to 1. A row that has `baseRotationDelta90`
  // already, or a file of unknown orientation, is returned as it was.
  const row = withoutCameraTurns(createPayload({}, cropState), { orientation, resolution: '6000x4000' });
  expect(editOfRow(row).baseRotationDelta90).toBe(turns);
});

it.each<[Partial<StillFacts>, object]>([
  [{}, { sdkLensProfileMode: 'profile', librawDistortionMode: null, toneCurveEnabled: true }],
  [
    { offers: { ...NEF.offers, nikonSdk: false } },
    { engine: 'nikon-sdk', sdkLensProfileMode: 'profile', librawDistortionMode: 'lensfun' },
  ],
  [{ sourcePath: '/p/a.jpg' }, { engine: 'jpg', enginePinned: null, sdkLensProfileMode: null }],
  [{ shotProfile: 'HLG Flat' }, { sdkLensProfileMode: null }],
  [{ isHlg: true }, { sdkLensProfileMode: null, toneCurveEnabled: false, brushRepair: null }],
])('stores for %j only what applies', (facts, stored) => {
  // The record asks for more than any one still can use. `lensfunEnabled` is an older key that is
  // read as the distortion mode "lensfun". Where the Nikon SDK is missing, the stored engine stays
  // while LibRaw stands in, so the lens modes of both are kept.
  const cropState = {
    engine: 'nikon-sdk',
    sdkLensProfileMode: 'profile',
    lensfunEnabled: true,
    toneCurveEnabled: true,
    brushRepair: { regions: [REGION] },
  };
  expect(cropStateOf(editOfRecords({}, cropState), { ...NEF, ...facts })).toMatchObject(stored);
});

it('takes settings from among the sliders only where the crop state has none', () => {
  const params = {
    pictureControl: 'vivid',
    activeDLighting: 'high',
    pcApplyLevel: 30,
    sdkLensProfileMode: 'profile',
  };
  expect(editOfRecords(params, null)).toMatchObject(params);
  // An empty text counts as missing, so the value among the sliders is used. A null strength
  // counts as given and beats the 30, and a value of the wrong type becomes null instead of
  // falling back.
  expect(
    editOfRecords(params, {
      pictureControl: 'flat',
      activeDLighting: '',
      pcApplyLevel: null,
      sdkLensProfileMode: 7,
    }),
  ).toMatchObject({
    pictureControl: 'flat',
    activeDLighting: 'high',
    pcApplyLevel: null,
    sdkLensProfileMode: null,
  });
});

it('reads what it can of a damaged row, and says that it is damaged', () => {
  const row = { paramsJson: '{"exposure":1}', cropJson: '{"cropRe' };
  expect(editOfRow(row)).toEqual({ ...DEFAULT_EDIT, params: { ...DEFAULT_EDIT.params, exposure: 1 } });
  // With an unreadable crop state the picture is drawn without auto crop, although the default
  // edit has it on.
  expect(editToDraw(row).autoCropEnabled).toBe(false);
  // A row without any crop state is complete, so only the cut-off text makes a row unreadable.
  expect([row, { ...row, cropJson: null }].map(isReadableRow)).toEqual([false, true]);
});

it.each<[unknown, object]>([
  [[], { regions: [], brushRadiusPx: 24 }],
  [{ brushRadiusPx: null }, { brushRadiusPx: 2 }],
  [{ brushRadiusPx: '40' }, { brushRadiusPx: 40 }],
  [{ brushRadiusPx: 150.6 }, { brushRadiusPx: 150 }],
  [{ regions: [null, { ...REGION, id: 1 }, { ...REGION, committed: false }] }, { regions: [REGION] }],
  [{ regions: [{ ...REGION, referenceRect: { ...HALF, w: 0 } }] }, { regions: [{ referenceRect: null }] }],
  [
    { regions: [{ ...REGION, referenceRect: { x: 1.4, y: -0.2, w: '0.5', h: 2 } }] },
    { regions: [{ referenceRect: { x: 1, y: 0, w: 0.5, h: 1 } }] },
  ],
])('reads the brush %j', (brushRepair, state) => {
  // Numbers may arrive as text, and a null radius ends at the lower limit of 2. A reference
  // rectangle is clamped to the range 0 to 1, so x 1.4 becomes 1 and y -0.2 becomes 0. One without
  // width is dropped, but its region stays.
  expect(editOfRecords({}, { brushRepair }).brushRepair).toMatchObject(state);
});

it('sees no change in choosing another region of the brush', () => {
  const edit = editOfRecords({}, { brushRepair: { regions: [REGION] } });
  // The chosen region is a state of the editor, not of the picture. If it counted, a mere
  // selection would look like a change.
  expect(editsEqual(edit, { ...edit, brushRepair: { ...edit.brushRepair, activeRegionId: '1' } })).toBe(true);
  expect(editsEqual(edit, DEFAULT_EDIT)).toBe(false);
});

it('tells two stored regions with one id apart', () => {
  const { regions } = editOfRecords({}, { brushRepair: { regions: [REGION, REGION] } }).brushRepair;
  // Regions are chosen by their id, so a repeated one has to be replaced on reading, and both
  // regions are kept.
  expect(new Set(regions.map(({ id }) => id)).size).toBe(2);
});
