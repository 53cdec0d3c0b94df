/** The settings of the Apple RAW engine. Amounts are whole percents. */
import { isEqual } from 'es-toolkit';
import { booleanField, defineRecord, type Infer, numberField } from '../base/record.ts';
import type { AppleRawDecodeOptions, AppleRawProbeResult } from '../decoding/rawDecoding.ts';

/**
 * Whole percents from 0 up to `max`. For the filters, the default is more than a starting value: a
 * decode treats an amount that equals it as not set.
 */
const percent = (defaultValue = 0, max = 100) => numberField({ default: defaultValue, min: 0, max, step: 1 });

/** The range of both noise reductions. */
export const APPLE_RAW_NR = percent();

/** How long a decode waits after a change of these settings. */
export const APPLE_RAW_DECODE_DEBOUNCE_MS = 180;

/** An amount at its default leaves the decoder's own choice for the picture. */
export const appleRawFiltersRecord = defineRecord({
  sharpness: percent(),
  contrast: percent(),
  detail: percent(),
  moire: percent(),
  localToneMap: percent(),
  boost: percent(100),
  boostShadow: percent(100, 200),
  gamutMappingEnabled: booleanField(true),
  lensCorrectionEnabled: booleanField(true),
});

export type AppleRawFilterState = Readonly<Infer<typeof appleRawFiltersRecord>>;
/**
 * The one baseline for the check of the whole state and for the check of each amount below. Both
 * must read the same defaults, or a state could count as default and still send amounts.
 */
const DEFAULT_APPLE_RAW_FILTER_STATE: AppleRawFilterState = appleRawFiltersRecord.default;
export const normalizeAppleRawFilterState = appleRawFiltersRecord.normalize;

/**
 * Compares by content, so a state that was built anew with equal values still counts as default.
 * The two noise reductions are not part of this state and have no say here.
 */
export const appleRawFilterStateIsDefault = (filters: AppleRawFilterState) =>
  isEqual(filters, DEFAULT_APPLE_RAW_FILTER_STATE);

/** In the panel's order. A row is hidden when the decoder's probe denies its `support`. */
export const APPLE_RAW_FILTER_CONTROLS = (
  [
    { key: 'sharpness', label: 'edit.appleRaw.sharpness', support: 'sharpnessSupported' },
    { key: 'contrast', label: 'edit.appleRaw.microContrast', support: 'contrastSupported' },
    { key: 'detail', label: 'edit.appleRaw.detail', support: 'detailSupported' },
    { key: 'moire', label: 'edit.appleRaw.moire', support: 'moireReductionSupported' },
    { key: 'localToneMap', label: 'edit.appleRaw.localTone', support: 'localToneMapSupported' },
    { key: 'boost', label: 'edit.appleRaw.toneCurve', support: null },
    { key: 'boostShadow', label: 'edit.appleRaw.shadowBoost', support: null },
  ] as const
).map((control) => ({ ...control, ...appleRawFiltersRecord.fields[control.key] }));

interface AppleRawSettings {
  appleRawLuminanceNoiseReduction: number;
  appleRawColorNoiseReduction: number;
  appleRawFilters: AppleRawFilterState;
}

/**
 * Turns the panel's percents into the fractions that the decoder takes. With sharpness 40, detail
 * 40 and boost 100, it sends 0.4, 1.2 and null. The two switches go out as they are, at their
 * defaults too.
 */
export function buildAppleRawDecodeOptionsFromUi(settings: AppleRawSettings): AppleRawDecodeOptions {
  const filters = settings.appleRawFilters;
  // `atFull` is what 100 percent stands for, so a detail of 50 becomes 1.5. Since only the default
  // becomes null, a boost of 0 is sent as a real 0, while a sharpness of 0 is sent as null.
  const amount = (key: (typeof APPLE_RAW_FILTER_CONTROLS)[number]['key'], atFull = 1) =>
    filters[key] === DEFAULT_APPLE_RAW_FILTER_STATE[key] ? null : (filters[key] / 100) * atFull;
  return {
    // Always sent: a noise reduction that shows 0 must not mean the decoder's automatic amount.
    luminanceNoiseReductionAmount: settings.appleRawLuminanceNoiseReduction / 100,
    colorNoiseReductionAmount: settings.appleRawColorNoiseReduction / 100,
    sharpnessAmount: amount('sharpness'),
    contrastAmount: amount('contrast'),
    detailAmount: amount('detail', 3),
    moireReductionAmount: amount('moire', 3),
    localToneMapAmount: amount('localToneMap'),
    boostAmount: amount('boost'),
    boostShadowAmount: amount('boostShadow'),
    gamutMappingEnabled: filters.gamutMappingEnabled,
    lensCorrectionEnabled: filters.lensCorrectionEnabled,
  };
}

type Probe =
  Pick<AppleRawProbeResult, 'selectedDecoderVersion' | 'supportedDecoderVersions'> | null | undefined;

/**
 * The leading digits, kept as a string because the label compares them with '9': '8.dng' gives
 * '8'. A version that doesn't start with a digit gives null, as a missing one does.
 */
export const getAppleRawDecoderMajor = (version: string | null | undefined) =>
  version?.match(/^\d+/)?.[0] ?? null;

export function formatAppleRawEngineLabel(probe: Probe): string {
  const major = getAppleRawDecoderMajor(probe?.selectedDecoderVersion);
  if (major === null) return 'CIRAWFilter';
  // Major 9 stands alone; another one is marked, as in 'CIRAWFilter · RAW8 Fallback'.
  return `CIRAWFilter · RAW${major}${major === '9' ? '' : ' Fallback'}`;
}

export function formatAppleRawEngineTitle(probe: Probe): string {
  const name = 'Apple Core Image / CIRAWFilter';
  // Without a selected decoder the supported ones are left out too, even if the probe lists some.
  if (!probe?.selectedDecoderVersion) return name;
  // Shows the full version strings, not just the major. An empty list joins to an empty string,
  // which the dash then replaces.
  return [
    name,
    `Selected decoder: ${probe.selectedDecoderVersion}`,
    `Supported decoders: ${probe.supportedDecoderVersions.join(', ') || '—'}`,
  ].join('\n');
}
