/*
 * Offers ready-made master curves and colour grades, and works out from a stored curve which of
 * them it came from. Nothing records the chosen preset: a master curve is compared with the
 * presets at whole strengths, a colour grade only at its full strength. Both lookups rest on exact
 * equality, so a change to a preset's numbers or to the scaling arithmetic makes curves stored
 * earlier go unrecognised.
 */
import { clamp, findKey, once, range } from 'es-toolkit';
import {
  curvePoints,
  DEFAULT_TONE_CURVE_POINTS,
  DEFAULT_TONE_CURVE_RGB_POINTS,
  encodeCurve,
  scaleCurve,
  type ToneCurveChannel,
  type ToneCurvePoints,
  type ToneCurveRgbPoints,
  toneCurvePointsEqual,
  toneCurveRgbPointsEqual,
} from './toneCurve.ts';

/** A smooth curve through the outputs at the five fixed inputs. */
const through = (...outputs: number[]) => encodeCurve(curvePoints(outputs));

export const MASTER_TONE_CURVE_PRESET_IDS = [
  'linear',
  'soft-s',
  'fade',
  'deep-black',
  'hi-roll',
  'bright-soft',
] as const;
export type MasterToneCurvePreset = (typeof MASTER_TONE_CURVE_PRESET_IDS)[number];

/**
 * `through` adds the ends 0,0 and 255,255 to its five outputs. `hi-roll` is written out knot by
 * knot because it ends at 242 instead. `linear` keeps the five-value form.
 */
export const MASTER_TONE_CURVE_PRESETS: Readonly<Record<MasterToneCurvePreset, ToneCurvePoints>> = {
  linear: DEFAULT_TONE_CURVE_POINTS,
  'soft-s': through(28, 72, 128, 184, 228),
  fade: through(70, 102, 136, 175, 214),
  'deep-black': through(24, 72, 128, 178, 222),
  'hi-roll': [-2, 0, 0, 128, 128, 176, 174, 210, 199, 238, 222, 255, 242],
  'bright-soft': through(58, 100, 134, 162, 202),
};

export const MASTER_TONE_CURVE_LABELS: Readonly<Record<MasterToneCurvePreset, string>> = {
  linear: 'Linear',
  'soft-s': 'Soft S',
  fade: 'Fade',
  'deep-black': 'Deep Black',
  'hi-roll': 'Hi Roll',
  'bright-soft': 'Bright Soft',
};

export type ToneColorPreset = 'warm' | 'neutral' | 'cool';

interface ColorGrade {
  label: string;
  curves: ToneCurveRgbPoints;
  /** The channel that the curve editor shows once the grade is applied. */
  shownChannel: ToneCurveChannel;
}

/**
 * Warm leaves the knots up to input 128 on the identity and parts the channels above it: at 213,
 * red gives 224 and blue 202. Cool does so at the dark end, where 43 becomes 38 in red and 54 in
 * blue.
 */
export const TONE_COLOR_PRESETS: Readonly<Record<ToneColorPreset, ColorGrade>> = {
  warm: {
    label: 'Warm Hi',
    curves: {
      red: through(43, 85, 128, 176, 224),
      green: through(43, 85, 128, 173, 218),
      blue: through(43, 85, 128, 164, 202),
    },
    shownChannel: 'red',
  },
  neutral: { label: 'Neutral', curves: DEFAULT_TONE_CURVE_RGB_POINTS, shownChannel: 'red' },
  cool: {
    label: 'Cool Shadow',
    curves: {
      red: through(38, 82, 128, 170, 213),
      green: through(43, 86, 128, 170, 213),
      blue: through(54, 96, 130, 170, 213),
    },
    shownChannel: 'blue',
  },
};

/** How the curve editor names and draws each channel. */
export const TONE_CURVE_CHANNEL_UI = {
  master: { label: 'Master', shortLabel: 'M', stroke: 'rgb(244, 244, 245)' },
  red: { label: 'Red', shortLabel: 'R', stroke: 'rgb(248, 113, 113)' },
  green: { label: 'Green', shortLabel: 'G', stroke: 'rgb(74, 222, 128)' },
  blue: { label: 'Blue', shortLabel: 'B', stroke: 'rgb(96, 165, 250)' },
} as const;

export function scaleMasterToneCurvePreset(preset: MasterToneCurvePreset, percent: number): ToneCurvePoints {
  // Outputs keep their fractions: `soft-s` at 50 percent turns 43 into 43 + (28 - 43) * 0.5 =
  // 35.5. Rounding here would make neighbouring strengths coincide.
  return scaleCurve(MASTER_TONE_CURVE_PRESETS[preset], clamp(percent, 0, 100) / 100);
}

/** Every preset at every whole strength, worked out once: the curve editor asks at each step of a drag. */
const scaledPresets = once(() =>
  MASTER_TONE_CURVE_PRESET_IDS.filter((preset) => preset !== 'linear').flatMap((preset) =>
    range(1, 101).map((percent) => ({ preset, curve: scaleMasterToneCurvePreset(preset, percent) })),
  ),
);

/** The preset that gives exactly this curve at some whole strength. */
export function masterToneCurvePresetForPoints(curve: ToneCurvePoints): MasterToneCurvePreset | null {
  if (toneCurvePointsEqual(curve, DEFAULT_TONE_CURVE_POINTS)) return 'linear';
  // The identity in point form matches nothing here, since strengths start at 1.
  return scaledPresets().find((scaled) => toneCurvePointsEqual(curve, scaled.curve))?.preset ?? null;
}

export function toneColorPresetForRgbPoints(rgb: ToneCurveRgbPoints): ToneColorPreset | null {
  // All three channels must match, so a grade with one channel edited gives null.
  return findKey(TONE_COLOR_PRESETS, ({ curves }) => toneCurveRgbPointsEqual(curves, rgb)) ?? null;
}
