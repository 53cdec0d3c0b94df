import { isFiniteNumber } from '../../../common/base/numbers.ts';
import type { NikonDecodeOptions } from '../../../common/decoding/rawDecoding.ts';

/** In the SDK's own units. What is missing stays as the camera recorded it. */
export interface NikonRenderOptions {
  /** "jpeg" when missing. On Windows, all but "raw16" give a JPEG. */
  format?: 'raw16' | 'jpeg' | 'png' | 'heic';
  /** Whether a failed run throws, instead of answering null. */
  reportErrors?: boolean;
  expComp?: number;
  wb?: string;
  kelvin?: number;
  tint?: number;
  /** The key of a Picture Control. */
  pc?: string;
  pcApplyLevel?: number;
  contrast?: number;
  saturation?: number;
  brightness?: number;
  highlight?: number;
  shadow?: number;
  sharpness?: number;
  clarity?: number;
  hue?: number;
  /** Active D-Lighting. */
  adl?: string;
  dehaze?: number;
  nr?: number;
  quality?: number;
  maxSize?: number;
  exifJsonPath?: string;
  cropX?: number;
  cropY?: number;
  cropW?: number;
  cropH?: number;
  rotate90?: number;
  rotation?: number;
  autoCrop?: boolean;
  outputWidth?: number;
  outputHeight?: number;
  outputDeviceProfile?: string;
}

export const NIKON_OUTPUT_COLOR_SPACE = 'srgb';
export const NIKON_RAW16_OUTPUT_DEVICE_PROFILE = 'srgb';

/** What follows the two paths on the helper's command line. */
export function renderFlagsOf(options: NikonRenderOptions): string[] {
  const size = (pixels = 0) => (pixels > 0 ? pixels : undefined);
  const flags = {
    'output-color-space': NIKON_OUTPUT_COLOR_SPACE,
    exp: options.expComp,
    wb: options.wb,
    kelvin: options.kelvin,
    tint: options.tint,
    pc: options.pc,
    'pc-apply-level': options.pcApplyLevel,
    contrast: options.contrast,
    saturation: options.saturation,
    brightness: options.brightness,
    highlight: options.highlight,
    shadow: options.shadow,
    sharpness: options.sharpness,
    clarity: options.clarity,
    hue: options.hue,
    adl: options.adl,
    dehaze: options.dehaze,
    nr: options.nr,
    quality: options.quality,
    size: size(options.maxSize),
    'exif-json': options.exifJsonPath,
    'crop-x': options.cropX,
    'crop-y': options.cropY,
    'crop-w': options.cropW,
    'crop-h': options.cropH,
    rotate90: options.rotate90,
    rotation: options.rotation,
    'auto-crop': options.autoCrop === undefined ? undefined : Number(options.autoCrop),
    'out-width': size(options.outputWidth),
    'out-height': size(options.outputHeight),
    'output-device-profile': options.outputDeviceProfile,
  };
  return Object.entries(flags).flatMap(([flag, value]) => {
    const text = String(value ?? '');
    return text === '' ? [] : [`--${flag}`, text];
  });
}

const NOISE_REDUCTION_NUMBERS = new Map([
  ['off', 0],
  ['normal', 2],
  ['high', 3],
  ['low', 4],
]);

/** Undefined leaves the camera's own setting. */
const mapSdkNrToNumber = (key = ''): number | undefined => NOISE_REDUCTION_NUMBERS.get(key);

/** The choices of an edit as the SDK takes them. */
export function nikonRenderOptionsOf(
  choices: NikonDecodeOptions,
): Pick<NikonRenderOptions, 'pc' | 'adl' | 'nr' | 'pcApplyLevel' | 'kelvin' | 'wb'> {
  const {
    pictureControl,
    activeDLighting,
    sdkNoiseReduction,
    pcApplyLevel: level,
    fixedKelvin: kelvin,
  } = choices;
  const hasKelvin = typeof kelvin === 'number' && kelvin >= 2000 && kelvin <= 15_000;
  return {
    pc: pictureControl && pictureControl !== 'asshot' ? pictureControl : undefined,
    adl: activeDLighting || 'off',
    nr: mapSdkNrToNumber(sdkNoiseReduction),
    pcApplyLevel: isFiniteNumber(level) ? level : undefined,
    ...(hasKelvin && { kelvin, wb: 'auto' }),
  };
}
