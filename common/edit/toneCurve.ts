/** Tone curves: their two stored forms, their values and the tables that the shader reads. All on a scale of 0 to 255. */
import { chunk, clamp, isEqual } from 'es-toolkit';
import { asObject, type UnknownRecord } from '../base/json.ts';
import { defineRecord, type Field } from '../base/record.ts';

/**
 * Either the outputs at five fixed inputs, joined by straight lines, or -2 followed by the x and y of each knot of a
 * smooth curve. Never changed once made, so any number of holders may share one.
 */
export type ToneCurvePoints = readonly number[];

export interface CurvePoint {
  readonly x: number;
  readonly y: number;
}

export const TONE_CURVE_RGB_CHANNELS = ['red', 'green', 'blue'] as const;
export const TONE_CURVE_CHANNELS = ['master', ...TONE_CURVE_RGB_CHANNELS] as const;
export type ToneCurveChannel = (typeof TONE_CURVE_CHANNELS)[number];
export type ToneCurveChannelPoints = Readonly<Record<ToneCurveChannel, ToneCurvePoints>>;
export type ToneCurveRgbPoints = Omit<ToneCurveChannelPoints, 'master'>;

/** The numbers by which a controller knows the channels. */
export const TONE_CURVE_CHANNEL_VALUE = { master: 0, red: 1, green: 2, blue: 3 } as const;

export const toneCurveChannelShortLabel = (channel: ToneCurveChannel) =>
  channel === 'master' ? 'M' : channel.toUpperCase();

const POINT_FORM = -2;
export const MAX_CURVE_POINTS = 129;

/** The identity, whose outputs are the five fixed inputs themselves. */
export const DEFAULT_TONE_CURVE_POINTS: ToneCurvePoints = Object.freeze([43, 85, 128, 170, 213]);

export const toneCurveField: Field<ToneCurvePoints> = {
  default: DEFAULT_TONE_CURVE_POINTS,
  parse: (value) => normalizeCurve(value) ?? undefined,
};
const rgbRecord = defineRecord({ red: toneCurveField, green: toneCurveField, blue: toneCurveField });

export const DEFAULT_TONE_CURVE_RGB_POINTS: ToneCurveRgbPoints = rgbRecord.default;
export const DEFAULT_TONE_CURVE_CHANNELS: ToneCurveChannelPoints = Object.freeze({
  master: DEFAULT_TONE_CURVE_POINTS,
  ...DEFAULT_TONE_CURVE_RGB_POINTS,
});

export const isPointForm = (curve: ToneCurvePoints) => curve[0] === POINT_FORM;

export const clampToneCurveValue = (value: number) => clamp(Math.round(value), 0, 255);

/** Exact, number by number: the identity in one form does not equal the identity in the other. */
export const toneCurvePointsEqual = (a: ToneCurvePoints, b: ToneCurvePoints) => isEqual(a, b);

export const toneCurveRgbPointsEqual = (a: ToneCurveRgbPoints, b: ToneCurveRgbPoints) =>
  TONE_CURVE_RGB_CHANNELS.every((channel) => toneCurvePointsEqual(a[channel], b[channel]));

export function curvePoints(curve: ToneCurvePoints): CurvePoint[] {
  if (isPointForm(curve)) return chunk(curve.slice(1), 2).map(([x = 0, y = 0]) => ({ x, y }));
  const inner = DEFAULT_TONE_CURVE_POINTS.map((x, index) => ({ x, y: curve[index] ?? x }));
  return [{ x: 0, y: 0 }, ...inner, { x: 255, y: 255 }];
}

export function encodeCurve(points: readonly CurvePoint[]): ToneCurvePoints {
  return [POINT_FORM, ...points.flatMap(({ x, y }) => [x, y])];
}

/** From the identity (0) to the curve (1). Presets are recognised by exact equality, so the arithmetic must stay as it is. */
export function scaleCurve(curve: ToneCurvePoints, amount: number): ToneCurvePoints {
  return encodeCurve(curvePoints(curve).map(({ x, y }) => ({ x, y: x + (y - x) * amount })));
}

/** A valid curve from any value, or null. */
export function normalizeCurve(value: unknown): ToneCurvePoints | null {
  if (!Array.isArray(value) || !value.every(Number.isFinite)) return null;
  if (!isPointForm(value)) return value.length === 5 ? value.map(clampToneCurveValue) : null;
  if (value.length % 2 === 0 || value.length > 1 + 2 * MAX_CURVE_POINTS) return null;
  const points = curvePoints(value);
  const spansAllInputs = points[0]?.x === 0 && points.at(-1)?.x === 255;
  const isOrdered = points.every(({ x, y }, index) => x > (points[index - 1]?.x ?? -1) && y >= 0 && y <= 255);
  return spansAllInputs && isOrdered ? [...value] : null;
}

/** The valid ones of the three colour curves, with the identity for the others; null when none is valid. */
function normalizeToneCurveRgbPoints(value: unknown): ToneCurveRgbPoints | null {
  const valid = rgbRecord.parsePatch(value);
  return Object.keys(valid).length > 0 ? { ...DEFAULT_TONE_CURVE_RGB_POINTS, ...valid } : null;
}

/** The four curves of a stored crop state, from its older keys where the newer one has none. */
export function parsePersistedToneCurves(cropState: UnknownRecord | null): ToneCurveChannelPoints {
  const channels = asObject(cropState?.toneCurveChannels);
  return {
    master:
      normalizeCurve(channels?.master) ??
      normalizeCurve(cropState?.toneCurvePoints) ??
      DEFAULT_TONE_CURVE_POINTS,
    ...(normalizeToneCurveRgbPoints(channels) ??
      normalizeToneCurveRgbPoints(cropState?.toneCurveRgbPoints) ??
      DEFAULT_TONE_CURVE_RGB_POINTS),
  };
}

/** The four keys under which curves are stored; always written together. */
export function toneCurveCropState(
  toneCurveEnabled: boolean,
  { master, red, green, blue }: ToneCurveChannelPoints,
) {
  return {
    toneCurveEnabled,
    toneCurvePoints: master,
    toneCurveRgbPoints: { red, green, blue },
    toneCurveChannels: { master, red, green, blue },
  };
}

interface Segment {
  from: CurvePoint;
  to: CurvePoint;
  width: number;
  slope: number;
}

function segmentsOf(points: readonly CurvePoint[]): Segment[] {
  return points.flatMap((from, index) => {
    const to = points[index + 1];
    return to ? { from, to, width: to.x - from.x, slope: (to.y - from.y) / (to.x - from.x) } : [];
  });
}

/** The weighted harmonic mean of Fritsch and Butland (1984), with which a curve never overshoots its knots. */
function tangentBetween(left: Segment, right: Segment): number {
  if (left.slope * right.slope <= 0) return 0;
  const leftWeight = 2 * right.width + left.width;
  const rightWeight = right.width + 2 * left.width;
  return (leftWeight + rightWeight) / (leftWeight / left.slope + rightWeight / right.slope);
}

/** The curve as a function, for evaluating it many times. Inputs beyond the ends give the end values. */
export function curveFunction(curve: ToneCurvePoints): (x: number) => number {
  const pieces = segmentsOf(curvePoints(curve)).map((segment, index, all) => {
    const [before, after] = [all[index - 1], all[index + 1]];
    return {
      ...segment,
      startTangent: before ? tangentBetween(before, segment) : segment.slope,
      endTangent: after ? tangentBetween(segment, after) : segment.slope,
    };
  });
  return (x) => {
    const piece = pieces.find(({ to }) => x <= to.x) ?? pieces.at(-1);
    if (!piece) return x;
    const { from, to, width, startTangent, endTangent } = piece;
    const t = clamp((x - from.x) / width, 0, 1);
    if (!isPointForm(curve)) return from.y + (to.y - from.y) * t;
    const [t2, t3] = [t * t, t * t * t];
    const hermite =
      (2 * t3 - 3 * t2 + 1) * from.y +
      (t3 - 2 * t2 + t) * width * startTangent +
      (3 * t2 - 2 * t3) * to.y +
      (t3 - t2) * width * endTangent;
    return clamp(hermite, 0, 255);
  };
}

export const evaluateCurve = (curve: ToneCurvePoints, x: number) => curveFunction(curve)(x);
