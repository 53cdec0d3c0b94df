export const LIBRAW_BAYER_DEMOSAIC_VALUES = ['ahd', 'aahd', 'dcb', 'dht'] as const;
export const LIBRAW_FBDD_VALUES = ['off', 'light', 'full'] as const;
export const LIBRAW_HIGHLIGHT_VALUES = [
  'clip',
  'blend',
  'rebuild-3',
  'rebuild-5',
  'rebuild-7',
  'rebuild-9',
] as const;
const NIKON_ENGINES = ['nikon-sdk', 'libraw', 'apple-raw'] as const;
const XTRANS_PASSES = [1, 3] as const;

/** How RAW stills are developed. */
export interface RawSettings {
  developModeEnabled: boolean;
  nikonDefaultEngine: (typeof NIKON_ENGINES)[number];
  /** Folder of camera profiles. */
  dcpRootPath: string | null;
  librawBayerDemosaic: (typeof LIBRAW_BAYER_DEMOSAIC_VALUES)[number];
  librawXtransPasses: (typeof XTRANS_PASSES)[number];
  librawFbddNr: (typeof LIBRAW_FBDD_VALUES)[number];
  librawHighlightMode: (typeof LIBRAW_HIGHLIGHT_VALUES)[number];
  /** Whether decodes are matched to the camera's own picture. */
  librawAutoEvEnabled: boolean;
  /** In percent. */
  cameraMatchAmount: number;
}

export const DEFAULT_RAW_SETTINGS: Readonly<RawSettings> = {
  developModeEnabled: true,
  nikonDefaultEngine: 'nikon-sdk',
  dcpRootPath: null,
  librawBayerDemosaic: 'ahd',
  librawXtransPasses: 3,
  librawFbddNr: 'off',
  librawHighlightMode: 'clip',
  librawAutoEvEnabled: true,
  cameraMatchAmount: 100,
};

export function normalizeRawSettings(value: unknown): RawSettings {
  const given: Partial<Record<keyof RawSettings, unknown>> =
    typeof value === 'object' && value !== null ? value : {};
  const usual = DEFAULT_RAW_SETTINGS;
  return {
    developModeEnabled: flag(given.developModeEnabled) ?? usual.developModeEnabled,
    nikonDefaultEngine: oneOf(NIKON_ENGINES, given.nikonDefaultEngine) ?? usual.nikonDefaultEngine,
    dcpRootPath: (typeof given.dcpRootPath === 'string' && given.dcpRootPath.trim()) || null,
    librawBayerDemosaic:
      oneOf(LIBRAW_BAYER_DEMOSAIC_VALUES, given.librawBayerDemosaic) ?? usual.librawBayerDemosaic,
    librawXtransPasses: oneOf(XTRANS_PASSES, given.librawXtransPasses) ?? usual.librawXtransPasses,
    librawFbddNr: oneOf(LIBRAW_FBDD_VALUES, given.librawFbddNr) ?? usual.librawFbddNr,
    librawHighlightMode:
      oneOf(LIBRAW_HIGHLIGHT_VALUES, given.librawHighlightMode) ?? usual.librawHighlightMode,
    librawAutoEvEnabled: flag(given.librawAutoEvEnabled) ?? usual.librawAutoEvEnabled,
    cameraMatchAmount: percentage(given.cameraMatchAmount) ?? usual.cameraMatchAmount,
  };
}

const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined);

const oneOf = <Value>(allowed: readonly Value[], value: unknown) =>
  allowed.find((candidate) => candidate === value);

const percentage = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(100, Math.max(0, value)) : undefined;
