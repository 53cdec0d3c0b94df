import { BT2020, type Colorants, DISPLAY_P3, iccProfile } from '../../common/color/iccProfile.ts';
import { pqToLinear, srgbToLinear } from '../../common/color/transferFunctions.ts';

/** Cameras name the colours of a HEIF file by the numbers of ITU-T H.273; programs read ICC profiles. */
const COLORANTS: Partial<Record<number, Colorants>> = { 9: BT2020, 12: DISPLAY_P3 };
const PQ = 16;

/**
 * Empty when the colours are nearly those of sRGB, which is what a picture without a profile is taken for. HLG is
 * made to look right when it is read like an ordinary picture.
 */
export function profileOf(primaries: number, transfer: number): Uint8Array {
  const colorants = COLORANTS[primaries];
  if (!colorants) return new Uint8Array();
  return iccProfile(colorants, transfer === PQ ? pqToLinear : srgbToLinear);
}
