/** How a slider's row writes its value and colours its track. */
import { formatSliderForDisplay, type SliderKey } from '../../../../common/edit/editParams.ts';

/** A slider at 0 is shown without a plus sign. */
export function sliderValueText(key: SliderKey, value: number): string {
  const text = formatSliderForDisplay(key, value);
  // The value decides, not the text: an exposure of 0 reads `0.00`, while a brightness of 0.3
  // keeps the plus of its rounded `+0`.
  return value === 0 ? text.replace('+', '') : text;
}

interface SliderColors {
  /** From left to right; they hint at what the slider does to the picture. */
  stops?: readonly string[];
  /**
   * Colours the span between the default and the current value.
   */
  fill?: string;
}

const LIGHTNESS: SliderColors = { stops: ['#050506', '#52525b', '#f4f4f5'] };
const WARMTH: SliderColors = { stops: ['#3b82f6', '#f4f4f5', '#fb923c'], fill: 'rgb(251 146 60 / 88%)' };
/**
 * `light-dark` takes its first colour in a light colour scheme and its second in a dark one, so
 * the fill contrasts with both.
 */
const DETAIL: SliderColors = {
  stops: ['#3f3f46', '#a1a1aa', '#fafafa'],
  fill: 'light-dark(rgb(39 39 42 / 86%), rgb(244 244 245 / 86%))',
};
const NOISE: SliderColors = { stops: ['#27272a', '#60a5fa', '#bae6fd'] };

/**
 * A key may be missing, as `rotation` and `cropSize` are. It then has no gradient and the common
 * blue fill.
 */
const COLORS: Partial<Record<SliderKey, SliderColors>> = {
  exposure: LIGHTNESS,
  brightness: LIGHTNESS,
  periphery: LIGHTNESS,
  contrast: { stops: ['#52525b', '#a1a1aa', '#050506', '#fafafa'] },
  highlights: LIGHTNESS,
  shadows: LIGHTNESS,
  whites: LIGHTNESS,
  blacks: LIGHTNESS,
  colorTone: WARMTH,
  vibrance: { stops: ['#52525b', '#f4f4f5', '#f87171', '#4ade80', '#60a5fa'] },
  saturation: { stops: ['#52525b', '#ef4444', '#eab308', '#22c55e', '#3b82f6', '#d946ef'] },
  temperature: WARMTH,
  tint: { stops: ['#4ade80', '#f4f4f5', '#d946ef'], fill: 'rgb(217 70 239 / 86%)' },
  sharpness: DETAIL,
  texture: DETAIL,
  clarity: DETAIL,
  dehaze: { stops: ['#94a3b8', '#f4f4f5', '#0ea5e9', '#0f172a'], fill: 'rgb(14 165 233 / 88%)' },
  luminanceNR: NOISE,
  colorNR: NOISE,
};

/**
 * For `tint` this gives `linear-gradient(to right, #4ade80, #f4f4f5, #d946ef)`. Without stops it
 * is undefined, and React then sets no inline background.
 */
export function sliderTrackGradientForKey(key: SliderKey): string | undefined {
  const stops = COLORS[key]?.stops;
  return stops && `linear-gradient(to right, ${stops.join(', ')})`;
}

/**
 * The blue also serves entries that have stops but no fill, such as `LIGHTNESS`.
 */
export const sliderFillColorForKey = (key: SliderKey) => COLORS[key]?.fill ?? 'rgb(96 165 250 / 90%)';
