/** The rules of auto tone: first the exposure, then what the picture still needs once it is exposed like that. */
import { clamp, mapValues } from 'es-toolkit';
import { clampUnit } from '../../base/numbers.ts';
import { linearToSrgb, srgbToLinear } from '../../color/transferFunctions.ts';
import type { AutoToneValues } from '../autoToneLayer.ts';
import { curveFunction, encodeCurve, type ToneCurvePoints } from '../toneCurve.ts';
import type { ToneStatistics } from './measureTone.ts';

/** How dark or bright a picture is meant to be. One that is dark or bright on purpose stays so. */
type Key = 'low' | 'middle' | 'high';

const MEDIAN_TARGETS: Record<Key, number> = { low: 0.34, middle: 0.42, high: 0.5 };
const EXPOSURE_GAIN = 0.82;
/** Shadows with more colour than this are not deepened or saturated in full. */
const MAX_DARK_SAT_RATIO = 0.015;

const SHARES = {
  p005: 0.005,
  p02: 0.02,
  p10: 0.1,
  p25: 0.25,
  p50: 0.5,
  p75: 0.75,
  p90: 0.9,
  p98: 0.98,
  p995: 0.995,
};
type Percentiles = Record<keyof typeof SHARES, number>;

export interface ToneProposal {
  sliders: AutoToneValues;
  /** The percentiles of the luma after the exposure; above 1 where it clips. */
  exposed: Percentiles;
}

export function proposeTone(statistics: ToneStatistics): ToneProposal {
  const luma = mapValues(SHARES, (share) => statistics.lumaAt(share));
  const key = keyOf(luma);
  const exposure =
    luma.p50 > 0.025 ? clamp(Math.log2(MEDIAN_TARGETS[key] / luma.p50) * EXPOSURE_GAIN, -0.65, 0.6) : 0;
  const exposed = mapValues(luma, (value) =>
    clamp(linearToSrgb(srgbToLinear(value) * 2 ** exposure), 0, 1.5),
  );
  const shadows = shadowsFor(exposed, statistics, key);
  const sliders = {
    exposure: Number(exposure.toFixed(2)),
    highlights: highlightsFor(exposed),
    shadows,
    whites: whitesFor(exposed),
    blacks: blacksFor(exposed, statistics),
    contrast: shadows > 10 ? 0 : contrastFor(exposed),
    vibrance: vibranceFor(statistics, key),
  };
  // Rounding leaves -0, which a slider would show with its sign.
  return { sliders: mapValues(sliders, (value) => value || 0), exposed };
}

function keyOf({ p25, p50, p75, p98 }: Percentiles): Key {
  if (p50 < 0.3 && p75 < 0.5 && p98 < 0.92) return 'low';
  return p25 > 0.28 && p50 > 0.58 ? 'high' : 'middle';
}

const wholeWithin = (value: number, min: number, max: number) => clamp(Math.round(value), min, max);

/** How much `value` falls short of `enough`: 0 when it doesn't, 1 when it is 0. */
const lackOf = (value: number, enough: number) => clampUnit((enough - value) / enough);

function highlightsFor({ p98, p995 }: Percentiles): number {
  if (p995 > 0.94) return wholeWithin((0.94 - p995) * 95, -28, 0);
  return wholeWithin((0.91 - p98) * 60, -12, 0);
}

function shadowsFor(
  { p005, p10, p25, p50 }: Percentiles,
  { darkSatRatio }: ToneStatistics,
  key: Key,
): number {
  const need = 18 * lackOf(p25, 0.22) * (0.35 + 0.65 * lackOf(p10, 0.12));
  const visibleMidGuard = clampUnit((p50 - 0.2) / 0.22);
  const blackAnchorGuard = p005 < 0.018 && p10 > 0.075 ? 0.62 : 1;
  const lowKeyGuard = key === 'low' ? 0.45 : 1;
  const darkColorGuard = 1 - clamp(darkSatRatio * 7, 0, 0.45);
  return wholeWithin(need * visibleMidGuard * blackAnchorGuard * lowKeyGuard * darkColorGuard, 0, 18);
}

function whitesFor({ p90, p995 }: Percentiles): number {
  if (p995 < 0.82 && p90 < 0.72) return wholeWithin((0.82 - p995) * 55, 0, 8);
  return p90 < 0.8 ? wholeWithin((0.9 - p995) * 28, 0, 4) : 0;
}

function blacksFor({ p02, p10 }: Percentiles, { darkSatRatio }: ToneStatistics): number {
  const blacks = p10 > 0.13 ? wholeWithin((0.06 - p02) * 95, -8, 0) : 0;
  return darkSatRatio > MAX_DARK_SAT_RATIO
    ? Math.round(blacks * (1 - Math.min(darkSatRatio * 10, 1)))
    : blacks;
}

function contrastFor({ p25, p75, p90 }: Percentiles): number {
  if (p75 - p25 < 0.13 && p90 < 0.86) return 6;
  return p75 - p25 < 0.2 && p90 < 0.9 ? 3 : 0;
}

function vibranceFor(statistics: ToneStatistics, key: Key): number {
  const { warmSatRatio, skinRatio, darkSatRatio, clipHiRatio, clipLoRatio } = statistics;
  const [median, p90] = [statistics.saturationAt(0.5), statistics.saturationAt(0.9)];
  const isLikeSunset = warmSatRatio > 0.3 && p90 > 0.45;
  if (p90 > 0.6 || isLikeSunset) return 0;

  let vibrance = wholeWithin(10 * (lackOf(p90, 0.42) * 0.6 + lackOf(median, 0.26) * 0.4), 0, 10);
  if (skinRatio > 0.08) vibrance = Math.min(vibrance, 6);
  if (key === 'low') vibrance = Math.min(vibrance, 5);
  if (key === 'high' && median < 0.12) vibrance = Math.min(vibrance, 4);
  if (darkSatRatio > MAX_DARK_SAT_RATIO)
    vibrance = Math.round(vibrance * (1 - Math.min(darkSatRatio * 8, 0.5)));
  return clipHiRatio > 0.06 || clipLoRatio > 0.1 ? Math.round(vibrance * 0.5) : vibrance;
}

/** A master curve that does on top of `base` what the five tone sliders would, with points where the picture's tones lie. */
export function toneCurveOf({ sliders, exposed }: ToneProposal, base: ToneCurvePoints): ToneCurvePoints {
  const { p02, p10, p25, p50, p75, p90, p995 } = exposed;
  const inputs = [0, p02, p10, p25, p50, p75, p90, p995, 1]
    .map((value) => clamp(value * 255, 0, 255))
    .filter((x, index, all) => index === 0 || x - (all[index - 1] ?? 0) > 0.5);
  if (inputs.at(-1) !== 255) inputs.push(255);

  const baseAt = curveFunction(base);
  return encodeCurve(inputs.map((x) => ({ x, y: clamp(baseAt(x) + liftAt(x / 255, sliders), 0, 255) })));
}

function liftAt(tone: number, { shadows, highlights, whites, blacks, contrast }: AutoToneValues): number {
  const shadowWeight = (1 - tone) ** 3 * tone * 4;
  const highlightWeight = tone ** 3 * (1 - tone) * 4;
  return (
    shadows * shadowWeight * 0.7 +
    highlights * highlightWeight * 0.7 +
    whites * tone ** 2 * 0.3 +
    blacks * (1 - tone) ** 2 * 0.3 +
    contrast * (tone - 0.5) * tone * (1 - tone)
  );
}
