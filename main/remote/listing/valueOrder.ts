/*
 * Supplies, for each filter field, the comparison that sorts its values. Fields with numbers
 * reduce each text to one number and compare those, and texts with equal numbers fall back to the
 * comparison by text.
 */
import type { RemoteValueField } from '../../../common/remote/filters.ts';

type Compare = (a: string, b: string) => number;

const byText: Compare = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;

/** Texts without a number come last. */
function byNumber(numberOf: (text: string) => number): Compare {
  return (a, b) => {
    const [one, other] = [numberOf(a), numberOf(b)];
    // If neither text has a number, the first part is 0 and `one - other` is NaN. Both are falsy,
    // so the texts decide.
    return Number(Number.isNaN(one)) - Number(Number.isNaN(other)) || one - other || byText(a, b);
  };
}

/** 2.8 for "f/2.8", 1600 for "ISO 1,600". */
const remoteNumberishValue = (text: string) => Number(/-?\d+(\.\d+)?/.exec(text.replaceAll(',', ''))?.[0]);

/**
 * "1/250" gives 0.004 and "5 ms" gives 0.005. A divisor of 0 gives NaN.
 */
function remoteExposureSeconds(text: string): number {
  const [, dividend, divisor] = /^(\d+(?:\.\d+)?)\s*\/\s*(\d+(?:\.\d+)?)/.exec(text) ?? [];
  if (divisor) return Number(divisor) > 0 ? Number(dividend) / Number(divisor) : Number.NaN;
  return remoteNumberishValue(text) / (/ms/i.test(text) ? 1000 : 1);
}

/** How the choices of each field are listed. */
export const VALUE_ORDERS: Record<RemoteValueField, Compare> = {
  cameraModels: byText,
  lenses: byText,
  codecs: byText,
  resolutions: byText,
  apertures: byNumber(remoteNumberishValue),
  exposureTimes: byNumber((text) => -remoteExposureSeconds(text)),
  isos: byNumber(remoteNumberishValue),
  focalLengths: byNumber(remoteNumberishValue),
};
