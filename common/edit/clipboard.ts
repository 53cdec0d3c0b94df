/** Settings copied from one edit, and what pasting them stores for another still. */
import { isEqual, omit, pick, pickBy, uniq } from 'es-toolkit';
import { parseRecordJson, type UnknownRecord } from '../base/json.ts';
import { isNefPath } from '../decoding/fileKinds.ts';
import type { PixelSize } from '../metadata/pixelSize.ts';
import { AUTO_TONE_KEYS, normalizeAutoToneLayer, withManualValues } from './autoToneLayer.ts';
import { placeOnSensor } from './cameraCrop.ts';
import { type CropSettings, type CropState, parseCropSettings } from './cropState.ts';
import { DEFAULT_EDIT } from './edit.ts';
import { ALL_SLIDER_KEYS, DEFAULT_PARAMS, type EditPayload, normalizeEditParams } from './editParams.ts';
import { rotateKeystoneForQuarterTurn } from './geometry.ts';
import { cropOnTarget } from './pastedCrop.ts';
import { createPayload } from './storedEdit.ts';

export interface EditClipboard {
  readonly params: UnknownRecord;
  /** The text of a crop state, or of a part of one. */
  readonly cropJson: string | null;
  /** What to paste: keys of `params`, and the key that stands for the curves. */
  readonly keys: readonly string[];
  /** Whether the crop part takes the place of the target's crop state, or is laid over it. */
  readonly cropMode: 'replace' | 'merge';
}

const EDIT_CLIPBOARD_TONE_CURVE_KEY = 'toneCurve';

/** What the user can choose to copy. */
export const COPY_PARAMETER_KEYS = [
  ...ALL_SLIDER_KEYS,
  EDIT_CLIPBOARD_TONE_CURVE_KEY,
  'fixedKelvin',
] as const;
export type CopyParameterKey = (typeof COPY_PARAMETER_KEYS)[number];

const TONE_CURVE_CROP_KEYS = [
  'toneCurveEnabled',
  'toneCurvePoints',
  'toneCurveRgbPoints',
  'toneCurveChannels',
] as const;

const CROP_GEOMETRY_KEYS = [
  'cropRect',
  'autoCropEnabled',
  'cropPreset',
  'cropOrientation',
  'baseRotation90',
  'baseRotationDelta90',
  'cropCustomEnabled',
  'cropCustomW',
  'cropCustomH',
];

/** The keys of the crop state that travel with a copied key. */
const CROP_KEYS_OF: Readonly<Record<string, readonly string[]>> = {
  rotation: CROP_GEOMETRY_KEYS,
  cropSize: CROP_GEOMETRY_KEYS,
  transformH: ['autoCropEnabled'],
  transformV: ['autoCropEnabled'],
  [EDIT_CLIPBOARD_TONE_CURVE_KEY]: TONE_CURVE_CROP_KEYS,
};

/** The looks of the camera maker's SDK. They live in the crop state, and are pasted only on request. */
const SDK_CLIPBOARD_PARAM_KEYS = ['pictureControl', 'activeDLighting'] as const;

export const hasToneCurveCropState = (cropState: CropState | null) =>
  cropState !== null && TONE_CURVE_CROP_KEYS.some((key) => Object.hasOwn(cropState, key));

const lookKeysIn = (record: UnknownRecord) =>
  SDK_CLIPBOARD_PARAM_KEYS.filter((key) => typeof record[key] === 'string');

/** A clipboard with a whole stored edit; null when there is none that can be read. */
export function createClipboardFromRow(row: EditPayload | null | undefined): EditClipboard | null {
  const stored = parseRecordJson(row?.paramsJson);
  if (!row || !stored) return null;
  const cropState = parseRecordJson(row.cropJson);
  if (!cropState) {
    // Earlier versions kept the looks among the sliders.
    const looks = lookKeysIn(stored);
    const cropJson = looks.length > 0 ? JSON.stringify(pick(stored, looks)) : row.cropJson;
    return { params: stored, cropJson, keys: Object.keys(stored), cropMode: 'replace' };
  }
  const looks = lookKeysIn(cropState).filter((key) => cropState[key] !== DEFAULT_EDIT[key]);
  const curves = hasToneCurveCropState(cropState) ? [EDIT_CLIPBOARD_TONE_CURVE_KEY] : [];
  return {
    params: { ...stored, ...pick(cropState, looks) },
    cropJson: row.cropJson,
    keys: uniq([...Object.keys(stored), ...curves, ...looks]),
    cropMode: 'replace',
  };
}

/** The part of the clipboard's crop state that belongs to its keys: a keystone brings no crop along. */
export function pastedCropStateOf({ cropJson, keys }: EditClipboard): CropState {
  return pick(
    parseRecordJson(cropJson) ?? {},
    keys.flatMap((key) => CROP_KEYS_OF[key] ?? []),
  );
}

/** The camera's own crop of the picture that was copied from. It isn't pasted, but tells whether the crop was touched. */
export const copiedCameraCropOf = ({ cropJson }: EditClipboard) =>
  parseCropSettings(parseRecordJson(cropJson)).sourceCropRect;

interface Paste {
  clip: EditClipboard;
  existingRow: EditPayload | null;
  /** The size of the target's upright picture; null while it isn't known. */
  size: PixelSize | null;
  /** The target's file; for an edit variant, not its display path. */
  sourcePath: string;
  /** Whether the looks are pasted, too. */
  mergeSdkState?: boolean | undefined;
}

export function buildPersistedEditPayloadFromClipboard({
  clip,
  existingRow,
  size,
  sourcePath,
  mergeSdkState,
}: Paste): EditPayload {
  const copied = pick(clip.params, clip.keys);
  const values = mergeSdkState ? copied : omit(copied, SDK_CLIPBOARD_PARAM_KEYS);
  // Only the maker's SDK decodes with a fixed white balance.
  const needsNikonSdk = Number(values.fixedKelvin) > 0 && isNefPath(sourcePath);
  const added = {
    ...(needsNikonSdk && { engine: 'nikon-sdk', enginePinned: true }),
    ...(mergeSdkState && pick(clip.params, lookKeysIn(clip.params))),
  };
  const before = { ...DEFAULT_PARAMS, ...parseRecordJson(existingRow?.paramsJson) };
  const moved = pickBy(values, (value, key) => !isEqual(value, Reflect.get(before, key)));
  const existing = parseRecordJson(existingRow?.cropJson);
  const pasted = cropStateAfterPaste(clip, existing, moved);
  const own = rotateKeystoneForQuarterTurn(before, turnsOf(pasted) - turnsOf(existing));
  const { cropSize, ...crop } = storedCropOnTarget(clip, pasted, existing, size);
  const cropState = pasted && { ...pasted, ...crop };
  return createPayload(
    { ...own, ...values, ...(cropSize !== undefined && { cropSize }) },
    Object.keys(added).length > 0 ? { ...cropState, ...added } : cropState,
  );
}

const turnsOf = (cropState: CropState | null) => parseCropSettings(cropState).baseRotationDelta90;

/**
 * What the target stores of a pasted crop; nothing when the paste brings none. The target keeps the crop that its own
 * camera has made.
 */
function storedCropOnTarget(
  clip: EditClipboard,
  pasted: CropState | null,
  existing: CropState | null,
  size: PixelSize | null,
): Partial<Record<'cropSize' | keyof CropSettings, unknown>> {
  const brought = clip.cropMode === 'replace' ? parseRecordJson(clip.cropJson) : pastedCropStateOf(clip);
  if (!brought || !('cropRect' in brought)) return {};
  const { sourceCropRect } = parseCropSettings(existing);
  const { cropOrientation, ...crop } = cropOnTarget(parseCropSettings(pasted), copiedCameraCropOf(clip), {
    sourceCropRect,
    size: size && placeOnSensor(size, sourceCropRect).sensor,
  });
  return {
    ...crop,
    cropOrientation: cropOrientation ?? undefined,
    sourceCropRect: sourceCropRect ?? undefined,
  };
}

/** `moved` are the sliders that the paste changes. */
function cropStateAfterPaste(
  clip: EditClipboard,
  existing: CropState | null,
  moved: UnknownRecord,
): CropState | null {
  const whole = parseRecordJson(clip.cropJson);
  if (whole && clip.cropMode === 'replace') return whole;
  if (!whole && !existing) return null;

  const pasted = pastedCropStateOf(clip);
  const layer = normalizeAutoToneLayer(existing?.autoTone);
  if (!layer) return { ...existing, ...pasted };
  // Left as it was, auto tone would bring the old curve and sliders back in the editor.
  const detached = hasToneCurveCropState(pasted) ? { ...layer, curve: undefined } : layer;
  const byHand = pick(
    normalizeEditParams(moved),
    AUTO_TONE_KEYS.filter((key) => key in moved),
  );
  return { ...existing, ...pasted, autoTone: withManualValues(detached, byHand) };
}
