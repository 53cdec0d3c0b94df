/** Radius 0 is the centre of the image, radius 1 its corner. */
import { clamp } from 'es-toolkit';

/**
 * The lens correction that a camera has stored, in a form that is the same for all makers. A part is null when the file
 * lacks it, or when it would change nothing.
 */
export interface RadialModel {
  /** The radius in the source that green comes from, for a radius of the corrected image. */
  sourceRadius: ((radius: number) => number) | null;
  /** By how much the source radii of red and blue exceed that of green, as factors. */
  fringes: ((radius: number) => [red: number, blue: number]) | null;
  /** The gain that the node at `radius` holds. */
  gain: ((sourceRadius: number, radius: number) => number) | null;
}

/** Radii ascend. */
export type RadialCurve = readonly { radius: number; value: number }[];

const MIN_DISTORTION_SCALE = 0.25;
const MAX_DISTORTION_SCALE = 4;
export const TINY_RADIUS = 1e-8;

export const curveOf = (radii: readonly number[], values: readonly number[]): RadialCurve =>
  values.map((value, index) => ({ radius: radii[index] ?? 0, value }));

/** Straight lines from `origin` at the centre through the knots, and level after the last. */
export function sampleRadialCurve(curve: RadialCurve, radius: number, origin: number): number {
  let before = { radius: 0, value: origin };
  for (const knot of curve) {
    if (knot.radius >= radius) {
      if (knot.radius <= TINY_RADIUS) return knot.value;
      const share = (radius - before.radius) / Math.max(knot.radius - before.radius, TINY_RADIUS);
      return before.value + (knot.value - before.value) * share;
    }
    before = knot;
  }
  return before.value;
}

export const hasMeaningfulCurve = (curve: RadialCurve, origin: number, tolerance = 1e-9) =>
  curve.some(({ value }) => Math.abs(value - origin) > tolerance);

export const clampDistortionScale = (scale: number) =>
  Number.isFinite(scale) ? clamp(scale, MIN_DISTORTION_SCALE, MAX_DISTORTION_SCALE) : 1;

/** Stored records are JSON, in which a number that was not finite has become null. */
export const isFiniteNumberArray = (list: readonly number[] | null | undefined): list is readonly number[] =>
  Array.isArray(list) && list.every(Number.isFinite);

export const areStrictlyIncreasing = (list: readonly number[]) =>
  list.every((value, index) => value > (list[index - 1] ?? -Infinity));
