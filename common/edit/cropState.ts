/** All that a stored edit holds beside its sliders: the record that a row's `cropJson` is the text of. */
import { pick } from 'es-toolkit';
import type { UnknownRecord } from '../base/json.ts';
import {
  booleanField,
  defineRecord,
  enumField,
  type Field,
  type Infer,
  nullable,
  numberField,
  refine,
  stringField,
} from '../base/record.ts';
import { rawSettingsRecord } from '../decoding/rawSettings.ts';
import { APPLE_RAW_NR, appleRawFiltersRecord } from './appleRaw.ts';
import { normalizeAutoToneLayer } from './autoToneLayer.ts';
import { cropRectField, normalizeSourceCropRect } from './crop.ts';
import { EDIT_ENGINES } from './engine.ts';
import { normalizeQuarterTurns } from './geometry.ts';
import { lensChoicesRecord, readLensChoices } from './lens/modes.ts';

/** Any text but the empty one: a newer version may know more choices. */
const nameField = (defaultValue: string) => refine(stringField(defaultValue), (name) => name || undefined);
const nullUnless = <Value>(normalize: (value: unknown) => Value | null): Field<Value | null> => ({
  default: null,
  parse: normalize,
});
const turnsField = refine(numberField(), normalizeQuarterTurns);
const rawSetting = rawSettingsRecord.fields;

/** The settings of every engine are kept, whichever is in force. Null means automatic, or as in the RAW settings. */
export const cropSettingsRecord = defineRecord({
  cropRect: cropRectField,
  /** The camera's own crop. */
  sourceCropRect: nullUnless(normalizeSourceCropRect),
  /** Hides the empty corners that straightening and keystone leave. */
  autoCropEnabled: booleanField(true),
  cropPreset: nameField('orig'),
  cropOrientation: nullable(enumField(['landscape', 'portrait'])),
  /** Quarter turns to the right of the upright picture. Every source is made upright before it is drawn. */
  baseRotationDelta90: turnsField,
  cropCustomEnabled: booleanField(),
  cropCustomW: numberField({ default: 3, min: 0.1, readsAsStored: true }),
  cropCustomH: numberField({ default: 2, min: 0.1, readsAsStored: true }),
  toneCurveEnabled: booleanField(),
  pictureControl: nameField('asshot'),
  activeDLighting: nameField('off'),
  sdkNoiseReduction: stringField('asshot'),
  pcApplyLevel: nullable(numberField({ min: 0, max: 100, readsAsStored: true })),
  appleRawLuminanceNoiseReduction: APPLE_RAW_NR,
  appleRawColorNoiseReduction: APPLE_RAW_NR,
  appleRawFilters: appleRawFiltersRecord,
  ...lensChoicesRecord.fields,
  engine: nullable(enumField(EDIT_ENGINES)),
  /** Whether the user chose the engine. */
  enginePinned: booleanField(),
  librawBayerDemosaic: nullable(rawSetting.librawBayerDemosaic),
  librawXtransPasses: nullable(rawSetting.librawXtransPasses),
  librawFbddNr: nullable(rawSetting.librawFbddNr),
  librawHighlightMode: nullable(rawSetting.librawHighlightMode),
  /** The switch of the camera match, for Apple RAW too. */
  librawAutoEvEnabled: nullable(rawSetting.librawAutoEvEnabled),
  cameraMatchAmount: nullable(rawSetting.cameraMatchAmount),
  autoTone: nullUnless(normalizeAutoToneLayer),
});

export type CropSettings = Readonly<Infer<typeof cropSettingsRecord>>;

/** A parsed `cropJson`, as any version may have written it. */
export type CropState = UnknownRecord;

export const LIBRAW_OPTION_KEYS = [
  'librawBayerDemosaic',
  'librawXtransPasses',
  'librawFbddNr',
  'librawHighlightMode',
] as const;

/** How the still is decoded. Neither undo nor Reset All touches it. */
export const DECODE_SETTING_KEYS = [
  'engine',
  'enginePinned',
  ...LIBRAW_OPTION_KEYS,
  'librawAutoEvEnabled',
  'cameraMatchAmount',
] as const;

/** The settings of the Nikon SDK and of Apple RAW. Earlier versions kept them among the sliders. */
export const DEVELOP_SETTING_KEYS = [
  'pictureControl',
  'activeDLighting',
  'sdkNoiseReduction',
  'pcApplyLevel',
  'appleRawLuminanceNoiseReduction',
  'appleRawColorNoiseReduction',
  'appleRawFilters',
] as const;

/** Reads a crop state. Where it has no usable value, a retired key or a copy among the stored sliders stands in. */
export function parseCropSettings(
  cropState: CropState | null,
  storedParams: UnknownRecord | null = null,
): CropSettings {
  return {
    ...cropSettingsRecord.normalize(pick(storedParams ?? {}, DEVELOP_SETTING_KEYS)),
    baseRotationDelta90: turnsField.parse(cropState?.baseRotation90) ?? 0,
    ...cropSettingsRecord.parsePatch(cropState),
    ...readLensChoices(cropState, storedParams),
  };
}
