/** The sliders that the phone offers, under names short enough for it. Their ranges are the editor's. */
import { clamp } from 'es-toolkit';
import { MAIN_AZ_KEYS, SLIDER_DEF_MAP, type SliderKey } from '../../common/edit/editParams.ts';
import type { Point } from '../../common/edit/matrix.ts';

export type PhoneSliderKey = Exclude<SliderKey, 'transformH' | 'transformV'>;

export const SLIDER_LABELS: Record<PhoneSliderKey, string> = {
  exposure: 'Light',
  brightness: 'Bright',
  periphery: 'Edge',
  contrast: 'Contrast',
  highlights: 'High',
  shadows: 'Shadow',
  whites: 'White',
  blacks: 'Black',
  colorTone: 'Tone',
  vibrance: 'Vibrance',
  saturation: 'Sat',
  temperature: 'Temp',
  tint: 'Tint',
  sharpness: 'Sharp',
  texture: 'Texture',
  clarity: 'Clarity',
  dehaze: 'Dehaze',
  luminanceNR: 'Luma NR',
  colorNR: 'Color NR',
  cropSize: 'Crop Size',
  rotation: 'Straighten',
};

export const DEV_SLIDERS = MAIN_AZ_KEYS.filter((key): key is PhoneSliderKey => key in SLIDER_LABELS);
export const CROP_SLIDERS: readonly PhoneSliderKey[] = ['cropSize', 'rotation'];

export const formatSliderValue = (key: SliderKey, value: number) =>
  value.toFixed(SLIDER_DEF_MAP[key].fixed).replace(/\.0$/, '').replace(/^-0$/, '0');

export type TimedPoint = Point & { time: number };

function precisionAt(pixelsOffLine: number): number {
  if (pixelsOffLine < 18) return 1;
  if (pixelsOffLine < 48) return 0.45;
  return pixelsOffLine < 88 ? 0.2 : 0.08;
}

function boostAt(pixelsPerMs: number): number {
  if (pixelsPerMs > 1.3) return 1.5;
  if (pixelsPerMs > 0.75) return 1.25;
  return pixelsPerMs > 0.35 ? 1.1 : 1;
}

/**
 * Answers a slider's value for each place that the finger comes to: finer the further it strays from the line on which
 * it began, coarser the faster it moves. The value is not snapped, so that movements smaller than a step add up.
 */
export function createFineDrag(key: SliderKey, startValue: number, trackWidth: number, start: TimedPoint) {
  const { min, max } = SLIDER_DEF_MAP[key];
  let value = clamp(startValue, min, max);
  let last = start;
  return (finger: TimedPoint): number => {
    const dx = finger.x - last.x;
    const gain =
      precisionAt(Math.abs(finger.y - start.y)) *
      boostAt(Math.abs(dx) / Math.max(1, finger.time - last.time));
    value = clamp(value + (dx / trackWidth) * (max - min) * gain, min, max);
    last = finger;
    return value;
  };
}

export const timedPointOf = (event: MouseEvent): TimedPoint => ({
  x: event.clientX,
  y: event.clientY,
  time: event.timeStamp,
});
