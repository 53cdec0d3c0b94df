import { lumaOf } from '../../color/luma.ts';

/** The side of the square that a picture is stretched to for measuring. */
export const AUTO_TONE_ANALYSIS_SIZE = 256;

const SATURATION_BINS = 64;

/** What auto tone knows of a picture. All values run from 0 to 1. */
export interface ToneStatistics {
  /** The luma below which a share of the pixels lies. */
  lumaAt(share: number): number;
  saturationAt(share: number): number;
  // Shares of the pixels.
  darkSatRatio: number;
  skinRatio: number;
  warmSatRatio: number;
  clipHiRatio: number;
  clipLoRatio: number;
}

/** From 8-bit sRGB pixels with alpha, which is not looked at. */
export function measureTone(rgba: ArrayLike<number>): ToneStatistics {
  const pixels = rgba.length / 4;
  const lumas = new Uint32Array(256);
  const saturations = new Uint32Array(SATURATION_BINS);
  const counts = { darkSat: 0, skin: 0, warmSat: 0, clipHi: 0, clipLo: 0 };

  for (let index = 0; index < rgba.length; index += 4) {
    const [red, green, blue] = [rgba[index] ?? 0, rgba[index + 1] ?? 0, rgba[index + 2] ?? 0];
    const luma = Math.round(lumaOf(red, green, blue));
    const brightest = Math.max(red, green, blue);
    const chroma = brightest - Math.min(red, green, blue);
    const saturation = chroma / Math.max(brightest, 1);
    countIn(lumas, luma);
    countIn(saturations, Math.min(SATURATION_BINS - 1, Math.floor(saturation * SATURATION_BINS)));
    if (luma >= 250) counts.clipHi++;
    if (luma <= 3) counts.clipLo++;
    if (luma < 80 && chroma > 60) counts.darkSat++;
    if (isLikeSkin(red, green, blue, luma)) counts.skin++;
    if (isWarm(red, green, blue, saturation)) counts.warmSat++;
  }

  return {
    lumaAt: (share) => binReaching(lumas, pixels * share) / 255,
    saturationAt: (share) => (binReaching(saturations, pixels * share) + 0.5) / SATURATION_BINS,
    darkSatRatio: counts.darkSat / pixels,
    skinRatio: counts.skin / pixels,
    warmSatRatio: counts.warmSat / pixels,
    clipHiRatio: counts.clipHi / pixels,
    clipLoRatio: counts.clipLo / pixels,
  };
}

function countIn(histogram: Uint32Array, bin: number): void {
  histogram[bin] = (histogram[bin] ?? 0) + 1;
}

const isWarm = (red: number, green: number, blue: number, saturation: number) =>
  saturation > 0.25 && red >= green && green >= blue && red - blue > 32;

/** The range of Cb and Cr that Chai and Ngan (1999) found for skin. */
function isLikeSkin(red: number, green: number, blue: number, luma: number): boolean {
  const cb = 128 - 0.168736 * red - 0.331264 * green + 0.5 * blue;
  const cr = 128 + 0.5 * red - 0.418688 * green - 0.081312 * blue;
  return luma > 35 && luma < 235 && cb >= 77 && cb <= 127 && cr >= 133 && cr <= 173;
}

function binReaching(histogram: Uint32Array, count: number): number {
  let passed = 0;
  for (const [bin, pixels] of histogram.entries()) {
    passed += pixels;
    if (passed >= count) return bin;
  }
  return histogram.length - 1;
}
