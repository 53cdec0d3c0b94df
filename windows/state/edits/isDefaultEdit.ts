/*
 * Decides whether a stored edit has no effect, by testing its fields against their neutral values.
 * The sliders and the crop size are read from `paramsJson`, everything else from `cropJson`. All
 * tests must pass, so a single deviating value makes the row an edit. Fields that no table names
 * are not looked at: a new setting needs an entry here, or a row that holds nothing else counts as
 * empty.
 */
import type { RawSettings } from '../../../common/decoding/rawSettings.ts';
import type { EditParamsRow } from '../../../common/edit/editParams.ts';

type Fields = Readonly<Record<string, unknown>>;
type Test = (value: unknown) => boolean;

/**
 * Used alone where any stored value is a choice, even 0 or false, as for `autoTone`.
 */
const isMissing: Test = (value) => value === undefined || value === null;
/**
 * Compares strictly: with a default of 0, the text `'5'` and even `'0'` count as a change.
 */
const missingOr =
  (defaultValue: unknown): Test =>
  (value) =>
    isMissing(value) || value === defaultValue;
/**
 * More lenient than `missingOr`: whatever is not a finite number passes. With a default of 3, null
 * and `'5'` pass, but 2 does not.
 */
const nonNumberOr =
  (defaultValue: number): Test =>
  (value) =>
    !Number.isFinite(value) || value === defaultValue;
const hasNoText: Test = (value) => typeof value !== 'string' || value.trim() === '';

/**
 * All of these are neutral at 0. `cropSize` is tested apart because it is neutral at 100.
 */
const SLIDERS = [
  'exposure',
  'brightness',
  'periphery',
  'contrast',
  'highlights',
  'shadows',
  'whites',
  'blacks',
  'colorTone',
  'vibrance',
  'saturation',
  'fixedKelvin',
  'temperature',
  'tint',
  'sharpness',
  'texture',
  'clarity',
  'dehaze',
  'luminanceNR',
  'colorNR',
  'rotation',
  'transformH',
  'transformV',
];

const APPLE_RAW_FILTERS: Fields = {
  sharpness: 0,
  contrast: 0,
  detail: 0,
  moire: 0,
  localToneMap: 0,
  boost: 100,
  boostShadow: 100,
  gamutMappingEnabled: true,
  lensCorrectionEnabled: true,
};

/** What each value of a stored edit is while it changes nothing. Curves count only while they are switched on. */
const DEFAULTS: Readonly<Record<string, Test>> = {
  cropRect: isFullFrame,
  // May be missing, unlike `cropRect`: without that one, `isFullFrame` answers false and the row
  // counts as an edit.
  sourceCropRect: (value) => !isRecord(value) || isFullFrame(value),
  autoCropEnabled: missingOr(true),
  cropPreset: missingOr('orig'),
  cropOrientation: missingOr('landscape'),
  baseRotation90: nonNumberOr(0),
  baseRotationDelta90: nonNumberOr(0),
  cropCustomEnabled: missingOr(false),
  cropCustomW: nonNumberOr(3),
  cropCustomH: nonNumberOr(2),
  toneCurveEnabled: missingOr(false),
  sdkOverlapOnly: missingOr(false),
  sdkExposure: nonNumberOr(0),
  sdkTemperature: nonNumberOr(0),
  sdkTint: nonNumberOr(0),
  pictureControl: missingOr('asshot'),
  activeDLighting: missingOr('off'),
  sdkNoiseReduction: missingOr('asshot'),
  pcApplyLevel: isMissing,
  appleRawLuminanceNoiseReduction: nonNumberOr(0),
  appleRawColorNoiseReduction: nonNumberOr(0),
  // A filter counts only if it has the type of its default: `boost: 50` is a change, while `boost:
  // '50'` or no `boost` at all passes.
  appleRawFilters: (value) =>
    !isRecord(value) ||
    Object.entries(APPLE_RAW_FILTERS).every(
      ([name, defaultValue]) => typeof value[name] !== typeof defaultValue || value[name] === defaultValue,
    ),
  lensfunEnabled: missingOr(false),
  sdkLensProfileMode: hasNoText,
  librawDistortionMode: hasNoText,
  librawVignetteMode: hasNoText,
  lensfunCandidateKeyOverride: hasNoText,
  // Only an exact `true` is a choice here.
  enginePinned: (value) => value !== true,
  librawAutoEvEnabled: isMissing,
  cameraMatchAmount: isMissing,
  autoTone: isMissing,
  brushRepair: (value) => !hasBrushMask(value),
};

/**
 * Compared with the user's present defaults instead of fixed values, so the same row can turn into
 * an edit when those defaults change. The names must be the same in `RawSettings` and in
 * `cropJson`.
 */
const DECODE_OPTIONS = [
  'librawBayerDemosaic',
  'librawXtransPasses',
  'librawFbddNr',
  'librawHighlightMode',
] as const satisfies (keyof RawSettings)[];

/**
 * Whether a stored edit changes nothing: earlier versions left such rows behind. One that can't be read, or that holds
 * any choice of the user, is an edit. `rawSettings` are the user's own defaults for decoding RAW files.
 */
export function isDefaultEdit({ paramsJson, cropJson }: EditParamsRow, rawSettings: RawSettings): boolean {
  const params = parseRecord(paramsJson);
  const crop = parseRecord(cropJson);
  if (!params || !crop) return false;
  return (
    SLIDERS.every((slider) => missingOr(0)(params[slider])) &&
    missingOr(100)(params.cropSize) &&
    Object.entries(DEFAULTS).every(([name, isDefault]) => isDefault(crop[name])) &&
    DECODE_OPTIONS.every((name) => missingOr(rawSettings[name])(crop[name]))
  );
}

/**
 * The full frame is x 0, y 0, w 1, h 1, compared exactly. A side that is no number counts as full:
 * `{}` is the full frame, `{ w: 0.5 }` is a crop.
 */
function isFullFrame(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const { x, y, w, h } = value;
  return nonNumberOr(0)(x) && nonNumberOr(0)(y) && nonNumberOr(1)(w) && nonNumberOr(1)(h);
}

/**
 * Regions without a mask don't count, so a list of them alone leaves the edit empty.
 */
function hasBrushMask(value: unknown): boolean {
  const regions = isRecord(value) ? value.regions : undefined;
  return Array.isArray(regions) && regions.some((region) => isRecord(region) && Boolean(region.maskPng));
}

/**
 * Broken text, an array or a bare value gives null, and `isDefaultEdit` then keeps the row as an
 * edit.
 */
function parseRecord(json: string | null): Fields | null {
  try {
    const value: unknown = JSON.parse(json ?? '');
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

function isRecord(value: unknown): value is Fields {
  // `typeof` is `'object'` for null and for arrays too, so both are ruled out by hand.
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
