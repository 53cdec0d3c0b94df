// From encoded samples (0 to 1) to linear light (0 to 1).

/** IEC 61966-2-1. */
export const srgbToLinear = (sample: number) =>
  sample <= 0.04045 ? sample / 12.92 : ((sample + 0.055) / 1.055) ** 2.4;

/**
 * SMPTE ST 2084. PQ samples name a brightness up to 10,000 cd/m², where white paper has 203. Light above half of that
 * white is compressed, so that highlights keep their differences.
 */
export function pqToLinear(sample: number): number {
  const root = sample ** (1 / 78.84375);
  const brightness =
    10_000 * (Math.max(0, root - 0.8359375) / (18.8515625 - 18.6875 * root)) ** (1 / 0.1593017578125);
  const light = brightness / 203;
  return light <= 0.5 ? light : 1 - 0.5 * Math.exp(1 - 2 * light);
}

/** The way back, from linear light to sRGB samples. */
export const linearToSrgb = (light: number) =>
  light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055;
