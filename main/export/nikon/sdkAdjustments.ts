// From our sliders and our crop to the options of the camera maker's SDK.
import { clamp, round } from 'es-toolkit';
import { isFiniteNumber } from '../../../common/base/numbers.ts';
import type { NikonAsShotInfo } from '../../../common/decoding/rawDecoding.ts';
import type { SdkEditParams, SdkGeometry } from '../../../common/export/exportFile.ts';
import { type NikonRenderOptions, nikonRenderOptionsOf } from '../../decoders/index.ts';

const SLIDER_MAX = 100;

/** Halves are rounded away from zero. */
function mapKivoSignedToSdk(value: number | undefined, sdkMax: number, decimals = 2): number | undefined {
  if (!isFiniteNumber(value) || value === 0) return undefined;
  return Math.sign(value) * round((Math.min(Math.abs(value), SLIDER_MAX) / SLIDER_MAX) * sdkMax, decimals);
}

function mapKivoUnsignedToSdk(value: number | undefined, sdkMax: number): number | undefined {
  if (!isFiniteNumber(value) || value <= 0) return undefined;
  return Math.round((Math.min(value, SLIDER_MAX) / SLIDER_MAX) * sdkMax);
}

/** All but the temperature slider, which needs the file's own white balance. */
export function sdkAdjustmentsOf(edit: SdkEditParams): NikonRenderOptions {
  const choices = nikonRenderOptionsOf({ ...edit, pcApplyLevel: undefined });
  return {
    ...choices,
    kelvin: choices.kelvin ?? (isFiniteNumber(edit.kelvin) && edit.kelvin > 0 ? edit.kelvin : undefined),
    expComp: edit.exposure || undefined,
    tint: mapKivoSignedToSdk(edit.tint, 12, 1),
    highlight: mapKivoSignedToSdk(edit.highlights, 3),
    shadow: mapKivoSignedToSdk(edit.shadows, 3),
    contrast: mapKivoSignedToSdk(edit.contrast, 3),
    saturation: mapKivoSignedToSdk(edit.saturation, 3),
    hue: mapKivoSignedToSdk(edit.colorTone, 180, 1),
    sharpness: mapKivoUnsignedToSdk(edit.sharpness, 10),
    clarity: mapKivoSignedToSdk(edit.clarity, 5),
    dehaze: mapKivoUnsignedToSdk(edit.dehaze, 5),
    nr: mapKivoUnsignedToSdk(edit.luminanceNR, 6) ?? choices.nr,
  };
}

export function sdkGeometryOf(geometry: Partial<SdkGeometry>): NikonRenderOptions {
  const {
    cropRect: crop,
    baseRotation90: turns,
    rotation,
    autoCropEnabled,
    outputWidth,
    outputHeight,
  } = geometry;
  const hasCrop = crop && [crop.x, crop.y, crop.w, crop.h].every(isFiniteNumber);
  const hasSize = isFiniteNumber(outputWidth) && isFiniteNumber(outputHeight);
  const pixels = (side: number) => Math.max(1, Math.round(side));
  return {
    ...(hasCrop && { cropX: crop.x, cropY: crop.y, cropW: crop.w, cropH: crop.h }),
    ...(isFiniteNumber(turns) && { rotate90: ((Math.round(turns) % 4) + 4) % 4 }),
    ...(isFiniteNumber(rotation) && { rotation }),
    ...(typeof autoCropEnabled === 'boolean' && { autoCrop: autoCropEnabled }),
    ...(hasSize && { outputWidth: pixels(outputWidth), outputHeight: pixels(outputHeight) }),
  };
}

export const sdkQualityOf = (quality: number | undefined) =>
  isFiniteNumber(quality) ? clamp(quality, 0, 1) : undefined;

/** What one step of the temperature slider does to the red and the blue of a grey in the editor. */
const RED_GAIN_PER_STEP = 0.00337;
const BLUE_GAIN_PER_STEP = -0.00225;
/** How the logarithm of red over blue changes with each mired of light, between 4000 and 7000 K. */
const WARMTH_PER_MIRED = 0.0099;
const MIRED = 1_000_000;

/** The white balance that warms or cools a picture as the slider does in the editor; null when the SDK has none such. */
export function kelvinForTemperature(
  temperature: number,
  { asShotKelvin, minKelvin, maxKelvin }: NikonAsShotInfo,
  baseKelvin = asShotKelvin,
): number | null {
  const warmth = Math.log((1 + RED_GAIN_PER_STEP * temperature) / (1 + BLUE_GAIN_PER_STEP * temperature));
  const kelvin = Math.round(MIRED / (MIRED / baseKelvin - warmth / WARMTH_PER_MIRED));
  return kelvin >= minKelvin && kelvin <= maxKelvin ? kelvin : null;
}
