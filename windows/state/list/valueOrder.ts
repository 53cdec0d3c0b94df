import type { ValueField } from './valueFields.ts';

type Compare = (a: string, b: string) => number;

const naturalCollator = new Intl.Collator(undefined, { numeric: true });

/**
 * The order of fields whose values are quantities. In all others, values are sorted as texts that hold numbers: 200
 * before 1000.
 */
const ORDERS: { readonly [Field in ValueField]?: Compare } = {
  focalLength: byNumber(Number.parseFloat),
  focusDistance: byNumber(Number.parseFloat),
  aperture: byNumber((text) => Number.parseFloat(text.replace(/^f\//i, ''))),
  exposureTime: byNumber((text) => -parseExposureTimeSeconds(text)),
};

/** How the values of a field are listed. */
export function compareValues(field: ValueField): Compare {
  return ORDERS[field] ?? naturalCollator.compare;
}

/** "1/250" or "2s". */
function parseExposureTimeSeconds(text: string): number {
  const [, dividend, divisor] = /^\s*([\d.]+)\s*\/\s*([\d.]+)\s*$/.exec(text) ?? [];
  const seconds = Number(dividend) / Number(divisor);
  return Number.isFinite(seconds) ? seconds : Number.parseFloat(text);
}

/** Texts without a number come last. */
function byNumber(numberOf: (text: string) => number): Compare {
  return (a, b) => {
    const [one, other] = [numberOf(a), numberOf(b)];
    if (Number.isNaN(one) !== Number.isNaN(other)) return Number.isNaN(one) ? 1 : -1;
    return one - other || naturalCollator.compare(a, b);
  };
}
