/** What the engines' panels offer for a file, by its name and by what its decoder has reported. */
import { isNefPath } from '../../../../common/decoding/fileKinds.ts';
import type { AppleRawProbeResult } from '../../../../common/decoding/rawDecoding.ts';
import { APPLE_RAW_FILTER_CONTROLS, getAppleRawDecoderMajor } from '../../../../common/edit/appleRaw.ts';
import type { EditEngine } from '../../../../common/edit/engine.ts';
import { canUseAppleRawEdit } from '../../../../common/export/platformGates.ts';

/** For a RAW file: every engine of this platform, installed or not. */
export function enginesToChooseFrom(path: string): EditEngine[] {
  const nikon: EditEngine[] = isNefPath(path) ? ['nikon-sdk'] : [];
  const apple: EditEngine[] = canUseAppleRawEdit() ? ['apple-raw'] : [];
  return [...nikon, ...apple, 'libraw', 'jpg'];
}

/** Everything is offered until a decode has told otherwise. */
export function appleRawControlsOf(probe: AppleRawProbeResult | undefined) {
  const isRaw9 = getAppleRawDecoderMajor(probe?.selectedDecoderVersion) === '9';
  return {
    hasLuminanceNr: probe?.luminanceNoiseReductionSupported !== false,
    hasColorNr: !isRaw9 && probe?.colorNoiseReductionSupported !== false,
    hasLensCorrection: probe?.lensCorrectionSupported !== false,
    filters: APPLE_RAW_FILTER_CONTROLS.filter(({ key, support }) => {
      if (isRaw9 && (key === 'detail' || key === 'moire')) return false;
      return support === null || probe?.[support] !== false;
    }),
  };
}

/** The sensor's colour filter as the decode has found it, and until then as the file's kind suggests. */
export const cfaPatternOf = (path: string, reported: string | null | undefined) =>
  reported ?? (/\.raf$/i.test(path) ? 'xtrans' : 'bayer');

export function formatDecodeTime(milliseconds: number): string {
  const seconds = milliseconds / 1000;
  return `${seconds.toFixed(seconds < 10 ? 2 : 1)}s`;
}
