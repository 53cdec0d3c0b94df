import { clamp } from 'es-toolkit';

/** What a slider can be set to. */
export interface SliderRange {
  min: number;
  max: number;
  step: number;
}

const decimalsOf = (step: number) => `${step}`.split('.')[1]?.length ?? 0;

/** The nearest value that the slider can hold; steps count from its lower end. */
export function nearestValue(value: number, { min, max, step }: SliderRange): number {
  const stepped = min + Math.round((value - min) / step) * step;
  const rounded = Number(stepped.toFixed(Math.max(decimalsOf(step), decimalsOf(min))));
  return clamp(rounded, min, max);
}

/** A value as the slider shows it: with the decimals of its step, and a sign where it can go both ways. */
export function formatSliderValue(value: number, { min, step }: SliderRange, unit = ''): string {
  const digits = Math.abs(value).toFixed(decimalsOf(step));
  const isZero = Number(digits) === 0;
  if (isZero) return digits + unit;
  if (value < 0) return `−${digits}${unit}`;
  return (min < 0 ? '+' : '') + digits + unit;
}

/** Where on the track the coloured part begins and ends, from 0 to 1: between the resting and the current value. */
export function filledSpan(value: number, defaultValue: number, { min, max }: SliderRange): [number, number] {
  const fractionOf = (at: number) => (clamp(at, min, max) - min) / (max - min);
  const ends = [fractionOf(defaultValue), fractionOf(value)] as const;
  return [Math.min(...ends), Math.max(...ends)];
}
