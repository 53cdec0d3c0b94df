/** What the curve editor, a controller or the phone can do to the tone curves. */
import { clamp } from 'es-toolkit';
import type { Edit } from '../../../../common/edit/edit.ts';
import {
  type CurvePoint,
  clampToneCurveValue,
  curvePoints,
  DEFAULT_TONE_CURVE_POINTS,
  encodeCurve,
  MAX_CURVE_POINTS,
  TONE_CURVE_CHANNELS,
  type ToneCurveChannel,
  type ToneCurvePoints,
  toneCurvePointsEqual,
} from '../../../../common/edit/toneCurve.ts';
import { TONE_COLOR_PRESETS, type ToneColorPreset } from '../../../../common/edit/toneCurvePresets.ts';

export type Curves = Pick<Edit, 'toneCurveEnabled' | 'toneCurveChannels'>;

/** How close a dragged point may come to its neighbours. */
const MIN_GAP = 0.5;

export const isUntouchedCurve = (curve: ToneCurvePoints) =>
  toneCurvePointsEqual(curve, DEFAULT_TONE_CURVE_POINTS);

/** Null where there is no room for another point. */
export function addCurvePoint(curve: ToneCurvePoints, at: CurvePoint): ToneCurvePoints | null {
  const points = curvePoints(curve);
  const added = { x: clamp(at.x, MIN_GAP, 255 - MIN_GAP), y: clamp(at.y, 0, 255) };
  if (points.length >= MAX_CURVE_POINTS || points.some(({ x }) => Math.abs(x - added.x) < 1)) return null;
  return encodeCurve([...points, added].sort((some, other) => some.x - other.x));
}

export const removeCurvePoint = (curve: ToneCurvePoints, index: number) =>
  encodeCurve(curvePoints(curve).toSpliced(index, 1));

/** The two end points stay where they are. */
export function moveCurvePoint(curve: ToneCurvePoints, index: number, to: CurvePoint): ToneCurvePoints {
  const points = curvePoints(curve);
  const [before, point, after] = [points[index - 1], points[index], points[index + 1]];
  if (!before || !point || !after) return curve;
  const [left, right] = [before.x + MIN_GAP, after.x - MIN_GAP];
  const x = left <= right ? clamp(to.x, left, right) : point.x;
  return encodeCurve(points.with(index, { x, y: clampToneCurveValue(to.y) }));
}

export function withCurve(
  curves: Curves,
  channel: ToneCurveChannel,
  points: ToneCurvePoints,
  enabled: boolean,
): Curves {
  return { toneCurveEnabled: enabled, toneCurveChannels: { ...curves.toneCurveChannels, [channel]: points } };
}

/** A preset that switches the curves off leaves them on while another channel has a shape. */
export function withCurvePreset(
  curves: Curves,
  channel: ToneCurveChannel,
  points: ToneCurvePoints,
  enabled: boolean,
): Curves {
  const isAnotherShaped = TONE_CURVE_CHANNELS.some(
    (other) => other !== channel && !isUntouchedCurve(curves.toneCurveChannels[other]),
  );
  return withCurve(curves, channel, points, enabled || isAnotherShaped);
}

export function withColorGrade({ toneCurveChannels: { master } }: Curves, grade: ToneColorPreset): Curves {
  return {
    toneCurveEnabled: grade !== 'neutral' || !isUntouchedCurve(master),
    toneCurveChannels: { master, ...TONE_COLOR_PRESETS[grade].curves },
  };
}
