// The edit's stages for one pixel, in plain arithmetic. Stored edits must look like this for good: a change that makes
// the shader differ from it changes every photograph that was ever edited.
import { clamp } from 'es-toolkit';
import { smoothstepNumber as smooth } from '../../common/base/numbers.ts';
import { srgbToLinear as decode, linearToSrgb as encode } from '../../common/color/transferFunctions.ts';
import type { RawCameraMatch } from '../../common/edit/cameraMatch.ts';
import type { EditParams } from '../../common/edit/editParams.ts';
import { evaluateCurve, type ToneCurveChannelPoints } from '../../common/edit/toneCurve.ts';

export type Rgb = readonly [number, number, number];

/**
 * Without `cameraMatch` the source light is used as it is, and without `curves` the curve stage is
 * skipped.
 */
interface FormulaInput {
  params: EditParams;
  cameraMatch?: RawCameraMatch;
  curves?: ToneCurveChannelPoints;
  /** The linear light of the source, so many pixels to the right of and below the one that is drawn. */
  lightAt(right: number, down: number): Rgb;
  /** From the centre of the source; 1 in its corners. */
  radius: number;
}

export const mapRgb = (color: Rgb, change: (value: number, channel: 0 | 1 | 2) => number): Rgb => [
  change(color[0], 0),
  change(color[1], 1),
  change(color[2], 2),
];
const dot = (a: Rgb, b: Rgb) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
const mix = (a: number, b: number, share: number) => a + (b - a) * share;
const luma = (color: Rgb) => dot(color, [0.2126, 0.7152, 0.0722]);
/**
 * The distance from the grey of the same luma, so 0 for any grey and about 0.84 for pure red.
 */
const chroma = (color: Rgb) => Math.hypot(...mapRgb(color, (value) => value - luma(color)));
const scaleChroma = (color: Rgb, factor: number) => mapRgb(color, (value) => mix(luma(color), value, factor));
/**
 * One factor for all three channels keeps their ratios. It is capped at 8, so luma 0.01 aimed at
 * 0.2 only reaches 0.08. Near black there is no usable ratio, and the target itself becomes a
 * grey.
 */
const setLuma = (color: Rgb, target: number) =>
  mapRgb(color, (value) => (luma(color) < 1e-6 ? target : value * clamp(target / luma(color), 0, 8)));
/**
 * Tone changes are given encoded lightness, not linear light; the result is decoded before it
 * becomes the new luma.
 */
const relight = (color: Rgb, change: (lightness: number) => number) =>
  setLuma(color, decode(Math.max(0, change(encode(Math.max(0, luma(color)))))));

/** Linear light, before it is clipped and encoded. */
export function editedLight(input: FormulaInput): Rgb {
  const { params, curves } = input;
  // The order of the stages is part of the result, since later ones measure what earlier ones
  // leave. The camera match happens in here too, before any slider.
  const detailed = withDetail(input);
  // Exposure counts in stops: 1 doubles the light, -1 halves it.
  const balanced = withBalance(
    mapRgb(detailed, (value) => value * 2 ** params.exposure),
    params,
  );
  const toned = withTone(balanced, params, input.radius);
  return withVibrance(withSaturation(curves ? withCurves(toned, curves) : toned, params), params);
}

export function toSrgb(light: Rgb): Rgb {
  // Light that fits, give or take 0.001, skips the shoulder below, which would otherwise darken
  // values above 0.92.
  if (light.every((value) => value >= -0.001 && value <= 1.001))
    return mapRgb(light, (v) => encode(clamp(v, 0, 1)));
  // Leaves x alone up to t, then bends towards 1 with no jump in value or slope: `shoulder(1.2,
  // 0.92)` is about 0.998.
  const shoulder = (x: number, t: number) => (x <= t ? x : t + (1 - t) * (1 - Math.exp(-(x - t) / (1 - t))));
  const positive = mapRgb(light, (value) => Math.max(0, value));
  const l = luma(positive);
  // Bright luma is compressed first, with one factor for all channels, which holds the hue; then
  // each channel on its own, for those still too high. A grey of 2 becomes about 1, then 0.97,
  // before it is encoded.
  return mapRgb(positive, (value) =>
    encode(shoulder(l > 0.85 ? (value * shoulder(l, 0.85)) / l : value, 0.92)),
  );
}

const [A, B, C] = [0.17883277, 0.28466892, 0.55991073];
/**
 * Both branches meet at code 0.5, which is light 1/12; code 1 is light 1. `lightToHlg` is the
 * inverse and takes negative light as 0.
 */
export const hlgToLight = (code: number) =>
  code <= 0.5 ? code ** 2 / 3 : (Math.exp((code - C) / A) + B) / 12;
export const lightToHlg = (light: number) =>
  light <= 1 / 12 ? Math.sqrt(3 * Math.max(0, light)) : A * Math.log(12 * light - B) + C;

function matched(color: Rgb, match?: RawCameraMatch): Rgb {
  if (!match) return color;
  const y = luma(color);
  // `shadowEv` fades out between luma 0.08 and 0.36, and `highlightEv` comes in between 0.52 and
  // 0.92; in between, `ev` acts alone. The luma is taken before the gains.
  const stops =
    match.ev + match.shadowEv * (1 - smooth(0.08, 0.36, y)) + match.highlightEv * smooth(0.52, 0.92, y);
  const gains: Rgb = [match.red, match.green, match.blue];
  const gained = mapRgb(color, (value, channel) => value * 2 ** stops * gains[channel]);
  // Contrast turns around 0.18, which stays put: with contrast 0.2, luma 0.36 becomes 0.18 ×
  // 2^1.2, about 0.41.
  const contrasted = setLuma(gained, 0.18 * (Math.max(luma(gained), 1e-5) / 0.18) ** (1 + match.contrast));
  return mapRgb(scaleChroma(contrasted, match.saturation), (value) => Math.max(0, value));
}

function withDetail({ params, cameraMatch, lightAt }: FormulaInput): Rgb {
  // The mean of the four neighbours at distance d. It is taken before the match, which is not
  // linear, so matching each one first would give other values.
  const ring = (d: number) => {
    const four = [lightAt(0, -d), lightAt(0, d), lightAt(d, 0), lightAt(-d, 0)];
    return matched(
      mapRgb([0, 0, 0], (_, i) => four.reduce((sum, light) => sum + light[i] / 4, 0)),
      cameraMatch,
    );
  };
  const [tight, wide] = [ring(1), ring(3)];
  let rgb = matched(lightAt(0, 0), cameraMatch);
  // Each call reads the luma left by the one before, while both rings stay as the source gave
  // them. With sharpness 50, a centre of 0.5 in a ring of 0.4 becomes 0.5 + 0.1 × 1.5 × 0.5 =
  // 0.575.
  const retarget = (slider: number, target: (c: number, amount: number) => number) => {
    if (slider !== 0) rgb = setLuma(rgb, target(luma(rgb), slider / 100));
  };
  retarget(params.sharpness, (c, amount) => c + (c - luma(tight)) * 1.5 * amount);
  retarget(params.luminanceNR, (c, amount) => mix(c, luma(tight), 0.7 * amount));
  const grey = luma(rgb);
  // Moves only the difference from grey towards that of the ring, by three quarters at 100; the
  // luma stays.
  rgb = mapRgb(rgb, (value, i) => grey + mix(value - grey, tight[i] - luma(tight), 0.0075 * params.colorNR));
  retarget(params.texture, (c, amount) => c + (c - luma(tight)) * 1.2 * amount);
  // Full from 0.07 to 0.44 and nothing at 0 or from 1 up, so clarity spares both ends.
  const midtones = (c: number) => smooth(0, 0.07, c) * (1 - smooth(0.44, 1, c));
  retarget(params.clarity, (c, amount) => c + (c - luma(wide)) * 1.5 * amount * midtones(c));
  return params.dehaze === 0 ? rgb : dehazed(rgb, luma(tight), luma(wide), params.dehaze / 100);
}

function dehazed(rgb: Rgb, tight: number, wide: number, slider: number): Rgb {
  const c = luma(rgb);
  const p = 1 - smooth(0.03, 0.18, chroma(rgb));
  // Falls to 0 where the pixel differs from its wide ring by 0.075, as at strong edges, and in
  // highlights from 0.98; deep shadows keep 35%.
  const weight =
    (1 - smooth(0.003, 0.075, Math.abs(c - wide))) *
    (1 - smooth(0.82, 0.98, c)) *
    (0.35 + 0.65 * smooth(0.05, 0.22, c));
  if (slider < 0) {
    // The minus makes the base positive; a fractional power of a negative number is NaN.
    const z = (0.2 * -slider) ** 0.9 * 0.1 * weight;
    const hazy = setLuma(rgb, clamp(c + z * (1 - c) * 0.35 - z * 0.5 * (c - wide), 0, 4));
    return scaleChroma(hazy, 1 - clamp(z * (0.4 + 0.6 * p), 0, 0.3));
  }
  const [m, r] = [((0.25 * slider) ** 0.72 * 1.1) ** 0.82, weight ** 0.78];
  const veil = m * 0.18 * r * (0.3 + 0.7 * p);
  const recovery = m * r * (1.35 * (c - wide) + 0.35 * (c - tight));
  const clear = setLuma(rgb, Math.max(c - veil + recovery, 0));
  return scaleChroma(clear, 1 + clamp(m * 0.45 * r * (0.2 + 0.8 * p), 0, 0.55));
}

/**
 * Scales the three cone responses and converts back. The matrices are rounded, so even gains of 1
 * shift the colour slightly, which is why `withBalance` skips this for neutral sliders.
 */
function inCones(rgb: Rgb, [l, m, s]: Rgb): Rgb {
  const lms: Rgb = [
    l * dot(rgb, [0.4002, 0.7076, -0.0808]),
    m * dot(rgb, [-0.2263, 1.1653, 0.0457]),
    s * 0.9182 * rgb[2],
  ];
  return [dot(lms, [1.8603, -1.1295, 0.2199]), dot(lms, [0.3613, 0.6392, -0.0006]), 1.0891 * lms[2]];
}

function withBalance(color: Rgb, { temperature, tint, colorTone }: EditParams): Rgb {
  const [t, n] = [0.0025 * temperature, 0.002 * tint];
  const rgb = t === 0 && n === 0 ? color : inCones(color, [1 + 0.8 * t, 1 - 0.6 * n, 1 - 0.9 * t]);
  // Fades out as the largest channel goes from 0.69 to 1.55, so bright light keeps its colour.
  const c = 0.0016 * colorTone * (1 - smooth(0.69, 1.55, Math.max(...rgb)));
  return colorTone === 0 ? rgb : inCones(rgb, [1 + 0.55 * c, 1 + 0.05 * c, 1 - 0.65 * c]);
}

/**
 * Keeps the sign and is gentler near the middle: 100 gives 1, but 50 gives 0.41.
 */
const toneSlider = (percent: number) => (percent / 100) * (0.65 + 0.0035 * Math.abs(percent));

/**
 * Positive v brightens: at v = 1, 0.75 becomes about 0.95. Above 1 the curve goes on as a straight
 * line, so that highlights are not clipped here.
 */
function highlightTone(l: number, v: number): number {
  const a = Math.abs(v);
  const y = 1 - (1 - clamp(l, 0, 1)) ** (v >= 0 ? 1 + 1.15 * a : 1 / (1 + 1.65 * a));
  return y + Math.max(l - 1, 0) * (v >= 0 ? 1 + 0.28 * a : 1 / (1 + 0.85 * a));
}

const shadowTone = (l: number, v: number) => Math.max(l, 0) ** (v >= 0 ? 1 / (1 + 1.35 * v) : 1 - 1.55 * v);

/**
 * Mirrored around 0.5, which stays: at v = 1, 0.25 falls to about 0.11 and 0.75 rises to about
 * 0.89.
 */
function contrastTone(l: number, v: number): number {
  const [a, x] = [Math.abs(v), clamp(l, 0, 1)];
  const e = v >= 0 ? 1 + 1.15 * a : 1 / (1 + 1.15 * a);
  const y = x < 0.5 ? 0.5 * (2 * x) ** e : 1 - 0.5 * (2 * (1 - x)) ** e;
  return y + Math.max(l - 1, 0) * (v >= 0 ? 1 + 0.3 * a : 1 / (1 + 0.45 * a));
}

function withTone(color: Rgb, params: EditParams, radius: number): Rgb {
  const [h, s] = [toneSlider(params.highlights), toneSlider(params.shadows)];
  const [w, b] = [toneSlider(params.whites), toneSlider(params.blacks)];
  // Run in this order, each on the lightness left by the one before; a stage whose first value is
  // 0 is skipped.
  const stages: [isOn: number, change: (l: number) => number][] = [
    [params.brightness, (l) => l + (params.brightness / 100) * (0.12 + 0.08 * (1 - Math.abs(2 * l - 1)))],
    [params.periphery, (l) => l + 0.003 * params.periphery * smooth(0.15, 1, radius)],
    [
      h || s,
      (l) => {
        // Both masks use the lightness from before this stage, and overlap from 0.42 to 0.62. The
        // next stage works alike, but nearer to the ends.
        const next = mix(l, highlightTone(l, h), smooth(0.42, 0.94, l) * (0.78 + 0.22 * Math.abs(h)));
        return mix(next, shadowTone(next, s), (1 - smooth(0.04, 0.62, l)) * (0.82 + 0.18 * Math.abs(s)));
      },
    ],
    [
      w || b,
      (l) => {
        const next = mix(l, highlightTone(l, 0.75 * w), smooth(0.66, 1, l) * (0.72 + 0.28 * Math.abs(w)));
        return mix(next, shadowTone(next, 0.85 * b), (1 - smooth(0, 0.34, l)) * (0.76 + 0.24 * Math.abs(b)));
      },
    ],
    [params.contrast, (l) => contrastTone(l, toneSlider(params.contrast))],
  ];
  return stages.reduce((rgb, [isOn, change]) => (isOn ? relight(rgb, change) : rgb), color);
}

function withCurves(color: Rgb, { master, red, green, blue }: ToneCurveChannelPoints): Rgb {
  const through = (curve: readonly number[], value: number) =>
    evaluateCurve(curve, 255 * clamp(value, 0, 1)) / 255;
  const curves = [red, green, blue] as const;
  // The master curve moves luma and keeps the channel ratios; the channel curves then act on each
  // encoded value. Curves run from 0 to 255, and light above 1 is read at their end.
  const rgb = relight(color, (l) => through(master, l));
  return mapRgb(rgb, (value, channel) => decode(through(curves[channel], encode(Math.max(0, value)))));
}

function withSaturation(rgb: Rgb, { saturation, vibrance }: EditParams): Rgb {
  if (saturation === 0) return rgb;
  // Saturation -100 alone still leaves 15% of the colour, as k is then 0.15; only both sliders at
  // -100 give a true grey.
  if (saturation === -100 && vibrance === -100) return mapRgb(rgb, () => luma(rgb));
  const [s, q] = [saturation / 100, chroma(rgb)];
  let k = 1 + 0.85 * s;
  // Colours that are already strong or bright gain less: at 100, k falls from 1.85 to 1.3 by
  // chroma 0.21, and further in bright light.
  if (s > 0 && q > 0.02) {
    k = mix(mix(k, 1 + 0.3 * s, smooth(0.02, 0.21, q)), 1 + 0.24 * s, 0.65 * smooth(0.72, 1.12, luma(rgb)));
  }
  return setLuma(scaleChroma(rgb, k), luma(rgb));
}

function withVibrance(rgb: Rgb, { vibrance }: EditParams): Rgb {
  if (vibrance === 0) return rgb;
  const hue = hueOf(mapRgb(rgb, (value) => encode(clamp(value, 0, 1))));
  // Peaks at hue 0.12, an orange, and is 0 at red and from 0.2 up; there the slider has half its
  // effect.
  const skin = smooth(0, 0.12, hue) * (1 - smooth(0.12, 0.2, hue));
  const guards =
    (1 - smooth(0, 0.13, chroma(rgb))) * (1 - 0.5 * skin) * (1 - 0.45 * smooth(0.74, 1.12, luma(rgb)));
  return setLuma(scaleChroma(rgb, 1 + 0.009 * vibrance * guards), luma(rgb));
}

function hueOf([r, g, b]: Rgb): number {
  const largest = Math.max(r, g, b);
  const spread = largest - Math.min(r, g, b);
  // Greys have no hue and count as 0, which also avoids a division by zero. Otherwise the result
  // is a share of the circle: green is 1/3, blue 2/3.
  if (spread <= 1e-5) return 0;
  if (largest === r) return ((g - b) / spread + (g < b ? 6 : 0)) / 6;
  return (largest === g ? (b - r) / spread + 2 : (r - g) / spread + 4) / 6;
}
