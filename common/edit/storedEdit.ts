/** What is stored for an edit, and whether the edit is worth storing. */
import { isEqual, pick } from 'es-toolkit';
import { asObject, parseRecordJson, type UnknownRecord } from '../base/json.ts';
import { isNefPath } from '../decoding/fileKinds.ts';
import type { RawSettings } from '../decoding/rawSettings.ts';
import type { FileMetadata } from '../metadata/fileMetadata.ts';
import { type PixelSize, parsePixelSize } from '../metadata/pixelSize.ts';
import { brushRepairHasMask, buildPersistedBrushRepairPayload } from './brushRepairState.ts';
import { cropRectsNearlyEqual, DEFAULT_CROP, defaultCropOrientationForNatural } from './crop.ts';
import { type CropState, DEVELOP_SETTING_KEYS, LIBRAW_OPTION_KEYS, parseCropSettings } from './cropState.ts';
import { DEFAULT_EDIT, type Edit, editOfRecords, librawOptionsOf } from './edit.ts';
import { DEFAULT_PARAMS, type EditPayload, editParamsRecord } from './editParams.ts';
import { type EditEngine, type EngineContext, engineChoiceToStore, resolveEditMode } from './engine.ts';
import { getSourceOrientationRotation90, normalizeQuarterTurns } from './geometry.ts';
import { lensChoicesRecord } from './lens/modes.ts';
import { isLensProfileSupportedForSource } from './lens/support.ts';
import { toneCurveCropState } from './toneCurve.ts';

/** What is known of the still that an edit belongs to. */
export interface StillFacts extends EngineContext {
  /** The size of its upright picture; null until a picture has loaded. */
  size: PixelSize | null;
  /** Whether it is developed as 16-bit HLG. Not every engine does so with an HLG file. */
  isHlg: boolean;
  /** The picture profile in its metadata. */
  shotProfile?: string | null | undefined;
}

function supportsLensProfiles(edit: Edit, facts: StillFacts): boolean {
  return isLensProfileSupportedForSource({
    filePath: facts.sourcePath,
    engine: resolveEditMode(edit, facts),
    isHLG: facts.isHlg,
    profileKeys: [facts.shotProfile, edit.pictureControl],
  });
}

/** The keys stand in their stored order. */
export function cropStateOf(edit: Edit, facts: StillFacts) {
  const { engine, enginePinned } = engineChoiceToStore(edit, facts);
  const hasLensProfiles = supportsLensProfiles(edit, facts);
  // The stored engine and the one in use differ while LibRaw stands in for an engine that is not installed.
  const correctsLensIn = (wanted: EditEngine) =>
    hasLensProfiles && [engine, resolveEditMode(edit, facts)].includes(wanted);
  const isNikonHlg = facts.isHlg && isNefPath(facts.sourcePath);
  return {
    cropRect: edit.cropRect,
    sourceCropRect: edit.sourceCropRect ?? undefined,
    autoCropEnabled: edit.autoCropEnabled,
    cropPreset: edit.cropPreset,
    cropOrientation: edit.cropOrientation ?? pictureOrientationOf(edit, facts),
    baseRotation90: edit.baseRotationDelta90,
    baseRotationDelta90: edit.baseRotationDelta90,
    cropCustomEnabled: edit.cropCustomEnabled,
    cropCustomW: edit.cropCustomW,
    cropCustomH: edit.cropCustomH,
    ...toneCurveCropState(edit.toneCurveEnabled && !isNikonHlg, edit.toneCurveChannels),
    ...RESERVED,
    ...pick(edit, DEVELOP_SETTING_KEYS),
    sdkLensProfileMode: correctsLensIn('nikon-sdk') ? edit.sdkLensProfileMode : null,
    librawDistortionMode: correctsLensIn('libraw') ? edit.librawDistortionMode : null,
    librawVignetteMode: correctsLensIn('libraw') ? edit.librawVignetteMode : null,
    lensfunCandidateKeyOverride: hasLensProfiles ? edit.lensfunCandidateKeyOverride : null,
    engine,
    enginePinned: enginePinned || null,
    brushRepair: facts.isHlg ? null : buildPersistedBrushRepairPayload(edit.brushRepair),
    ...librawOptionsOf(edit, facts.rawSettings),
    librawAutoEvEnabled: edit.librawAutoEvEnabled,
    cameraMatchAmount: edit.cameraMatchAmount,
    autoTone: edit.autoTone,
  };
}

const RESERVED = { sdkExposure: 0, sdkTemperature: 0, sdkTint: 0, sdkOverlapOnly: false };

const pictureOrientationOf = (edit: Edit, { size }: StillFacts) =>
  size && defaultCropOrientationForNatural(size, edit.baseRotationDelta90);

export function createPayload(params: object, cropState: CropState | null | undefined): EditPayload {
  return { paramsJson: JSON.stringify(params), cropJson: cropState ? JSON.stringify(cropState) : null };
}

export function payloadOf(edit: Edit, facts: StillFacts): EditPayload {
  const { params, cropState } = edit.unknown;
  return createPayload({ ...edit.params, ...params }, { ...cropStateOf(edit, facts), ...cropState });
}

/**
 * Takes the camera's turns out of an edit that an early version has stored with one number for all turns of the
 * picture. Wherever else an edit is read, that number stands for the user's turns alone.
 */
export function withoutCameraTurns<Row extends EditPayload>(row: Row, source: ShotAs | null): Row {
  const mayCount = row.cropJson?.includes('baseRotation90') && !row.cropJson.includes('baseRotationDelta90');
  const cropState = mayCount ? parseRecordJson(row.cropJson) : null;
  if (typeof cropState?.baseRotation90 !== 'number' || !source?.orientation) return row;
  const { w, h } = parsePixelSize(source.resolution) ?? { w: 0, h: 0 };
  const ofCamera = getSourceOrientationRotation90(source.orientation, w, h);
  const baseRotation90 = normalizeQuarterTurns(cropState.baseRotation90 - ofCamera);
  const turns = { baseRotation90, baseRotationDelta90: baseRotation90 };
  return { ...row, cropJson: JSON.stringify({ ...cropState, ...turns }) };
}

type ShotAs = Pick<FileMetadata, 'orientation' | 'resolution'>;

/**
 * Settings that make an edit as soon as they differ from their defaults. The shape of a curve is none of them: it
 * counts only while curves are switched on.
 */
const CHOICES = [
  'autoCropEnabled',
  'cropPreset',
  'cropCustomEnabled',
  'cropCustomW',
  'cropCustomH',
  'toneCurveEnabled',
  ...DEVELOP_SETTING_KEYS,
  ...lensChoicesRecord.keys,
  'enginePinned',
  'librawAutoEvEnabled',
  'cameraMatchAmount',
  'autoTone',
] as const;

/** `rawSettings` are the user's defaults for decoding; without them, any stored option may be a choice. */
function holdsChoice(
  cropState: CropState,
  params: UnknownRecord | null,
  rawSettings: RawSettings | null | undefined,
): boolean {
  const settings = parseCropSettings(cropState, params);
  return (
    CHOICES.some((key) => !isEqual(settings[key], DEFAULT_EDIT[key])) ||
    LIBRAW_OPTION_KEYS.some((key) => (cropState[key] ?? rawSettings?.[key]) !== rawSettings?.[key]) ||
    brushRepairHasMask(cropState.brushRepair)
  );
}

/**
 * Whether the edit has settings that only a newer version knows, and that may change something. Sliders at rest are 0,
 * and null stands for no choice.
 */
const holdsUnknown = ({ unknown: { params, cropState } }: Edit) =>
  Object.values(params).some((value) => value !== 0 && value !== null) ||
  Object.values(cropState).some((value) => value !== null);

/** Whether the edit is worth storing. A camera's own crop is no edit, nor is the portrait frame of a portrait picture. */
export function isEdited(edit: Edit, facts: StillFacts): boolean {
  if (!cropRectsNearlyEqual(edit.cropRect, edit.sourceCropRect ?? DEFAULT_CROP)) return true;
  const sliders = editParamsRecord.keys.filter((key) => key !== 'cropSize' || !edit.sourceCropRect);
  const cropState = cropStateOf(edit, facts);
  return (
    sliders.some((key) => edit.params[key] !== DEFAULT_PARAMS[key]) ||
    holdsUnknown(edit) ||
    cropState.baseRotationDelta90 !== 0 ||
    (edit.cropOrientation === 'portrait' && pictureOrientationOf(edit, facts) !== 'portrait') ||
    holdsChoice(cropState, null, facts.rawSettings)
  );
}

/**
 * Whether a stored row changes nothing and may be deleted: earlier versions left such rows behind. When in doubt it is
 * an edit: a row that can't be read stays, and so does one with a value that this version doesn't know.
 */
export function isLegacyDefaultLikeEditRow(
  row: EditPayload | null | undefined,
  rawSettings: RawSettings | null | undefined,
): boolean {
  const params = parseRecordJson(row?.paramsJson);
  const cropState = parseRecordJson(row?.cropJson);
  if (!params || !cropState) return false;
  return (
    holdsOnly(params, DEFAULT_PARAMS) &&
    !holdsUnknown(editOfRecords(params, cropState)) &&
    holdsOnly(cropState, UNTOUCHED) &&
    holdsOnly(cropState.cropRect, DEFAULT_CROP) &&
    holdsOnly(cropState.sourceCropRect ?? {}, DEFAULT_CROP) &&
    lensChoicesRecord.keys.every((key) => String(cropState[key] ?? '').trim() === '') &&
    !holdsChoice(cropState, params, rawSettings)
  );
}

const UNTOUCHED = {
  ...RESERVED,
  cropOrientation: 'landscape',
  baseRotation90: 0,
  baseRotationDelta90: 0,
  autoTone: null,
};

/** Whether the value is a record in which each of these keys is missing, null or at the given value. */
function holdsOnly(value: unknown, values: object): boolean {
  const record = asObject(value);
  return record !== null && Object.entries(values).every(([key, each]) => (record[key] ?? each) === each);
}
