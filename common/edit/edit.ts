/** One immutable value for everything that is stored for a still. Editor, viewer, export and phone all work on it. */
import { isEqual, omit } from 'es-toolkit';
import { parseRecordJson, type UnknownRecord } from '../base/json.ts';
import type { RawSettings } from '../decoding/rawSettings.ts';
import { autoToneMasterCurve } from './autoToneLayer.ts';
import {
  type BrushRepairState,
  brushRepairStatesEqual,
  parsePersistedBrushRepairState,
} from './brushRepairState.ts';
import { isReframedByCamera } from './cameraCrop.ts';
import {
  type CropRect,
  cropRectsNearlyEqual,
  cropSizePercentFromSourceCropRect,
  DEFAULT_CROP,
  inWholePicture,
  rotateCropRectForQuarterTurn,
} from './crop.ts';
import {
  type CropSettings,
  type CropState,
  cropSettingsRecord,
  DEVELOP_SETTING_KEYS,
  parseCropSettings,
} from './cropState.ts';
import { type EditParams, type EditPayload, editParamsRecord, normalizeEditParams } from './editParams.ts';
import { parsePersistedToneCurves, type ToneCurveChannelPoints } from './toneCurve.ts';

export interface Edit extends CropSettings {
  readonly params: EditParams;
  /** Stored sliders and crop settings that this version doesn't know. They are stored again unchanged. */
  readonly unknown: Readonly<Record<'params' | 'cropState', UnknownRecord>>;
  readonly toneCurveChannels: ToneCurveChannelPoints;
  readonly brushRepair: BrushRepairState;
}

/** The names that stored sliders can have. Earlier versions stored some other settings among them. */
const KNOWN_PARAMS = [...editParamsRecord.keys, ...DEVELOP_SETTING_KEYS, 'sdkLensProfileMode'];
const KNOWN_CROP_STATE = [
  ...cropSettingsRecord.keys,
  ...['toneCurvePoints', 'toneCurveRgbPoints', 'toneCurveChannels', 'brushRepair'],
  // Names that only earlier versions read or have written.
  ...['baseRotation90', 'cropEnabled', 'lensfunEnabled'],
  ...['sdkExposure', 'sdkTemperature', 'sdkTint', 'sdkOverlapOnly'],
];

/** Never fails: what can't be used takes its default. */
export function editOfRecords(storedParams: UnknownRecord | null, cropState: CropState | null): Edit {
  return {
    params: normalizeEditParams(storedParams),
    unknown: {
      params: omit(storedParams ?? {}, KNOWN_PARAMS),
      cropState: omit(cropState ?? {}, KNOWN_CROP_STATE),
    },
    ...parseCropSettings(cropState, storedParams),
    toneCurveChannels: parsePersistedToneCurves(cropState),
    brushRepair: parsePersistedBrushRepairState(cropState),
  };
}

/** The edit of a still that nobody has touched. */
export const DEFAULT_EDIT: Edit = Object.freeze(editOfRecords(null, null));

/** A stored edit as the editor opens it. */
export function editOfRow(row: EditPayload | null | undefined): Edit {
  if (!row) return DEFAULT_EDIT;
  return withAutoToneCurve(editOfRecords(parseRecordJson(row.paramsJson), parseRecordJson(row.cropJson)));
}

/** A stored edit as it is drawn outside the editor, where a record that doesn't mention auto crop has always had none. */
export function editToDraw(row: EditPayload | null | undefined): Edit {
  const cropState = parseRecordJson(row?.cropJson);
  const edit = editOfRecords(parseRecordJson(row?.paramsJson), cropState);
  return { ...edit, autoCropEnabled: cropState?.autoCropEnabled === true };
}

/** A row that is not readable may be shown as far as it goes, but must not be replaced until the user changes something. */
export function isReadableRow({ paramsJson, cropJson }: EditPayload): boolean {
  return parseRecordJson(paramsJson) !== null && (!cropJson || parseRecordJson(cropJson) !== null);
}

/** Sets the master curve as the edit's auto tone asks; the same edit when that has no curve. */
export function withAutoToneCurve(edit: Edit): Edit {
  const curve = edit.autoTone && autoToneMasterCurve(edit.autoTone);
  if (!curve) return edit;
  return {
    ...edit,
    toneCurveEnabled: curve.enabled,
    toneCurveChannels: { ...edit.toneCurveChannels, master: curve.master },
  };
}

/** The crop of a still that nobody has cropped. */
export const untouchedCropOf = ({ sourceCropRect, baseRotationDelta90 }: CropSettings) =>
  rotateCropRectForQuarterTurn(sourceCropRect ?? DEFAULT_CROP, baseRotationDelta90);

/**
 * Tells an edit how the camera has cropped the picture. A crop that the user hasn't touched becomes the camera's. One
 * that was made before this was known is measured on the camera's JPEG, so it is converted to the whole picture. If the
 * camera has left out only a narrow border, the crop stays, since the difference can hardly be seen.
 */
export function withCameraCrop(edit: Edit, sourceCropRect: CropRect): Edit {
  const cropped = { ...edit, sourceCropRect };
  const isUntouched = cropRectsNearlyEqual(edit.cropRect, untouchedCropOf(edit));
  if (!isUntouched && (edit.sourceCropRect || !isReframedByCamera(sourceCropRect))) return cropped;
  const cropRect = inWholePicture(untouchedCropOf(cropped), isUntouched ? DEFAULT_CROP : edit.cropRect);
  return {
    ...cropped,
    cropRect,
    params: { ...edit.params, cropSize: cropSizePercentFromSourceCropRect(cropRect) },
  };
}

/** Whether nothing but the brush's active region tells them apart. */
export function editsEqual(a: Edit, b: Edit): boolean {
  const withoutBrush = (edit: Edit) => omit(edit, ['brushRepair']);
  return (
    a === b ||
    (brushRepairStatesEqual(a.brushRepair, b.brushRepair) && isEqual(withoutBrush(a), withoutBrush(b)))
  );
}

/** How LibRaw decodes the still: by the edit's own options, else by the user's settings. */
export function librawOptionsOf(edit: CropSettings, rawSettings: RawSettings) {
  return {
    librawBayerDemosaic: edit.librawBayerDemosaic ?? rawSettings.librawBayerDemosaic,
    librawXtransPasses: edit.librawXtransPasses ?? rawSettings.librawXtransPasses,
    librawFbddNr: edit.librawFbddNr ?? rawSettings.librawFbddNr,
    librawHighlightMode: edit.librawHighlightMode ?? rawSettings.librawHighlightMode,
  };
}

/** In percent; 0 while the camera match is switched off. */
export function cameraMatchAmountOf(edit: CropSettings, rawSettings: RawSettings): number {
  const isOn = edit.librawAutoEvEnabled ?? rawSettings.librawAutoEvEnabled;
  return isOn ? (edit.cameraMatchAmount ?? rawSettings.cameraMatchAmount) : 0;
}
