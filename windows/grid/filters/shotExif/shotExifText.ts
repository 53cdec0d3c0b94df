import { valueText } from '../values/valueText.ts';
import type { Axis } from './axes.ts';

/** A value with what it is measured in, where the camera left that out. */
export function shotExifText(axis: Axis, value: string): string {
  const text = valueText(value);
  if (text !== value) return text;
  if (axis === 'iso') return `ISO ${value}`;
  return axis === 'exposureTime' && !/(s|秒)$/i.test(value) ? `${value} s` : value;
}
