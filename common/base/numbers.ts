import { clamp } from 'es-toolkit';

/** 0 for what is not finite. */
export const clampUnit = (value: number) => (Number.isFinite(value) ? clamp(value, 0, 1) : 0);

/** Rises smoothly from 0 at one edge to 1 at the other. */
export function smoothstepNumber(edge0: number, edge1: number, value: number): number {
  if (edge0 === edge1) return value >= edge0 ? 1 : 0;
  const t = clamp((value - edge0) / (edge1 - edge0), 0, 1);
  return t * t * (3 - 2 * t);
}

/** From `a` at 0 to `b` at 1, and no further. */
export const mixNumber = (a: number, b: number, t: number) => a + (b - a) * clamp(t, 0, 1);

/** The value below which a share (0 to 1) of an ascending list lies, between its entries too. 0 for an empty list. */
export function sortedPercentile(sorted: ArrayLike<number>, share: number): number {
  const position = (sorted.length - 1) * clamp(share, 0, 1);
  return mixNumber(sorted[Math.floor(position)] ?? 0, sorted[Math.ceil(position)] ?? 0, position % 1);
}

export const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

export const isPositiveNumber = (value: number) => Number.isFinite(value) && value > 0;

/** A number from outside, which may be written as a text. Lists and records are none. */
export const looseNumber = (value: unknown) =>
  typeof value === 'object' && value !== null ? Number.NaN : Number(value);

/** The number that somebody typed, whatever comma, minus or full-width digits their keyboard gives. */
export function parseTypedNumber(text: string): number | undefined {
  const plain = text.normalize('NFKC').replace(/\s/g, '').replace(',', '.').replace(/^[−–]/, '-');
  const number = /^[+-]?(\d+\.?\d*|\.\d+)/.exec(plain)?.[0];
  return number === undefined ? undefined : Number(number);
}
