// What the estimates of tilt and of perspective share.
import { clamp, sumBy } from 'es-toolkit';
import type { Segment } from '../../helpers/vision/messages.ts';

export interface UprightLine extends Segment {
  /** Above -90 and up to 90; y runs downwards. */
  angleDeg: number;
  length: number;
}

export interface Weighted {
  value: number;
  weight: number;
}

const MIN_ACCEPTED_LINE_RATIO = 0.08;

/** The segments that are long enough to tell something. */
export function linesOf(segments: readonly Segment[], longEdge: number): UprightLine[] {
  return segments
    .map(lineOf)
    .filter(({ length }) => length >= Math.max(24, longEdge * MIN_ACCEPTED_LINE_RATIO));
}

export function lineOf(segment: Segment): UprightLine {
  const [dx, dy] = [segment.x2 - segment.x1, segment.y2 - segment.y1];
  let angleDeg = (Math.atan2(dy, dx) * 180) / Math.PI;
  if (angleDeg > 90) angleDeg -= 180;
  if (angleDeg <= -90) angleDeg += 180;
  return { ...segment, angleDeg, length: Math.hypot(dx, dy) };
}

/** By how many degrees a line leans from the vertical. */
export const leanOf = ({ angleDeg }: UprightLine) => (angleDeg > 0 ? angleDeg - 90 : angleDeg + 90);

export const totalWeightOf = (values: readonly Weighted[]) => sumBy(values, ({ weight }) => weight);

export function weightedMedian(values: readonly Weighted[]): number {
  const sorted = values.toSorted((a, b) => a.value - b.value);
  const half = totalWeightOf(values) / 2;
  let passed = 0;
  for (const { value, weight } of sorted) {
    passed += weight;
    if (passed >= half) return value;
  }
  return sorted.at(-1)?.value ?? 0;
}

/** To a tenth, halves away from zero. */
export const round1 = (value: number) => (Math.sign(value) * Math.round(Math.abs(value) * 10)) / 10;

/** A correction for a slider: none when it is too small to be trusted. */
export const sliderValueOf = (value: number, least: number, most: number) =>
  Math.abs(value) < least ? 0 : round1(clamp(value, -most, most));
