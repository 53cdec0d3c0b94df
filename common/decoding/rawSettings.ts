import {
  booleanField,
  defineRecord,
  enumField,
  type Infer,
  nullable,
  numberField,
  refine,
  stringField,
} from '../base/record.ts';

export const LIBRAW_BAYER_DEMOSAIC_VALUES = ['ahd', 'aahd', 'dcb', 'dht'] as const;
export const LIBRAW_FBDD_VALUES = ['off', 'light', 'full'] as const;
const LIBRAW_HIGHLIGHT_VALUES = [
  'clip',
  'blend',
  'rebuild-3',
  'rebuild-5',
  'rebuild-7',
  'rebuild-9',
] as const;

export const rawSettingsRecord = defineRecord({
  developModeEnabled: booleanField(true),
  nikonDefaultEngine: enumField(['nikon-sdk', 'libraw', 'apple-raw'], 'nikon-sdk'),
  /** Folder of camera profiles. */
  dcpRootPath: refine(nullable(stringField()), (path) => path?.trim() || null),
  librawBayerDemosaic: enumField(LIBRAW_BAYER_DEMOSAIC_VALUES, 'ahd'),
  librawXtransPasses: enumField([1, 3], 3),
  librawFbddNr: enumField(LIBRAW_FBDD_VALUES, 'off'),
  librawHighlightMode: enumField(LIBRAW_HIGHLIGHT_VALUES, 'clip'),
  /** Whether the camera match is on. Despite the name, this holds for every engine that has a camera match. */
  librawAutoEvEnabled: booleanField(true),
  /** In percent. */
  cameraMatchAmount: numberField({ default: 100, min: 0, max: 100 }),
});

/** How RAW stills are developed. */
export type RawSettings = Infer<typeof rawSettingsRecord>;

export const DEFAULT_RAW_SETTINGS: Readonly<RawSettings> = rawSettingsRecord.default;

export const normalizeRawSettings = rawSettingsRecord.normalize;
