import { clamp } from 'es-toolkit';
import {
  booleanField,
  defineRecord,
  enumField,
  type Field,
  type Infer,
  numberField,
  refine,
  stringField,
} from '../base/record.ts';
import { canUseNativeHeif422Export, canUseNativeHeifExport, canUsePhotosAppTarget } from './platformGates.ts';

export const EXPORT_CUSTOM_PX_MIN = 100;
export const EXPORT_CUSTOM_PX_MAX = 20_000;
const EXPORT_CUSTOM_PX_DEFAULT = 3840;
export const EXPORT_TARGET_SIZE_MB_MIN = 1;
export const EXPORT_TARGET_SIZE_MB_MAX = 200;
const EXPORT_TARGET_SIZE_MB_DEFAULT = 5;

/** Also takes a number that is written as text; null and a blank text count as 0. */
const alsoFromText = (field: Field<number>): Field<number> => ({
  ...field,
  parse: (value) => field.parse(typeof value === 'string' || value === null ? Number(value) : value),
});

const customPx = alsoFromText(
  numberField({
    default: EXPORT_CUSTOM_PX_DEFAULT,
    min: EXPORT_CUSTOM_PX_MIN,
    max: EXPORT_CUSTOM_PX_MAX,
    step: 1,
  }),
);

// A step of 0.1 would make 2.3000000000000003 of 2.3.
const targetSizeMb = refine(
  alsoFromText(numberField({ default: EXPORT_TARGET_SIZE_MB_DEFAULT })),
  (size) => Math.round(clamp(size, EXPORT_TARGET_SIZE_MB_MIN, EXPORT_TARGET_SIZE_MB_MAX) * 10) / 10,
);

const formats = enumField(['jpg', 'heif422', 'heif420']);
/** Earlier versions knew one kind of HEIF. */
const format: typeof formats = {
  ...formats,
  parse: (value) => formats.parse(value === 'heif' ? 'heif422' : value),
};

export const exportSettings = defineRecord({
  /** Destination folder; empty until one is chosen. */
  outputDir: stringField(),
  resolution: enumField(['full', '2mp', '10mp', 'custom']),
  /** Long edge in pixels for the resolution "custom". */
  customPx,
  format,
  quality: enumField(['high', 'standard', 'compressed', 'target-size']),
  /** In megabytes of 1,000,000 bytes, for the quality "target-size". */
  targetSizeMb,
  sameName: booleanField(),
  target: enumField(['folder', 'photos-app']),
});

export type ExportSettings = Infer<typeof exportSettings>;

export const DEFAULT_EXPORT_SETTINGS: Readonly<ExportSettings> = exportSettings.default;

export interface ExportSettingsOptions {
  /** By default, as the platform allows. */
  allowHeif?: boolean;
  /** By default, as the platform allows. */
  allowPhotosApp?: boolean;
  /** Fills the fields that are missing or can't be used. */
  base?: Readonly<ExportSettings>;
}

/** Whole settings from any value, without a format or a target that is not allowed. */
export function mergeExportSettings(input: unknown, options: ExportSettingsOptions = {}): ExportSettings {
  const {
    allowHeif = canUseNativeHeifExport(),
    allowPhotosApp = canUsePhotosAppTarget(),
    base = DEFAULT_EXPORT_SETTINGS,
  } = options;
  const patch = exportSettings.parsePatch(input);
  if (patch.format === 'heif422' && !canUseNativeHeif422Export()) patch.format = 'heif420';
  const merged = { ...DEFAULT_EXPORT_SETTINGS, ...base, ...patch };
  if (!allowHeif) merged.format = 'jpg';
  if (!allowPhotosApp) merged.target = 'folder';
  return merged;
}

export const clampExportCustomPx = (value: unknown, fallback = EXPORT_CUSTOM_PX_DEFAULT) =>
  customPx.parse(value) ?? fallback;

export const clampExportTargetSizeMb = (value: unknown, fallback = EXPORT_TARGET_SIZE_MB_DEFAULT) =>
  targetSizeMb.parse(value) ?? fallback;
