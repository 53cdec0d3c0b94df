import type { Rectangle } from '../base/rectangle.ts';
import type { RawCameraMatch } from '../edit/cameraMatch.ts';
import type { RawSettings } from './rawSettings.ts';

/** A decoded image: 16-bit red, green and blue samples, little-endian, top row first. */
export interface Raw16Image {
  ok: true;
  width: number;
  height: number;
  pixelData: Uint8Array;
  isHLG: boolean;
}

/** An image decoded for the editor. */
export interface Raw16Decode extends Raw16Image {
  decodeMs: number;
}

/** A decode that the editor can match to the camera's own picture. */
interface MatchableDecode extends Raw16Decode {
  /** The stored match; null when none was measured or matching is off. */
  cameraMatch: RawCameraMatch | null;
  /** The key under which the match of this decode is stored. */
  cameraMatchKey: string;
}

export interface Cancellable {
  /**
   * True for the picture that the user is looking at. Such a request goes first, and ends the window's previous one of
   * this kind. Other requests end none and are never ended.
   */
  cancellable?: boolean;
}

/** The `error` of a request that a newer one has ended. */
export const DECODE_SUPERSEDED = 'DECODE_SUPERSEDED';

/** Stands in the error for a file that the Nikon SDK can't open. */
export const NIKON_RAW_NOT_SUPPORTED = 'NIKON_RAW_NOT_SUPPORTED';
export const isUnsupportedNikonRaw = (message: string) => message.includes(NIKON_RAW_NOT_SUPPORTED);

const RAW_REFUSALS = [
  'HE_NOT_SUPPORTED',
  'RAW_INVALID_FILE',
  'RAW_DECODE_FAILED',
  'DNG_SDK_INVALID_DNG',
  'DNG_SDK_DECODE_FAILED',
] as const;
/** The raw developer's `error` for a file that it has looked at and can't develop. After any other, a retry may help. */
export type RawRefusal = (typeof RAW_REFUSALS)[number];
export const isRawRefusal = (message: string) => RAW_REFUSALS.some((refusal) => refusal === message);

/** With the Nikon SDK alone, a missing `cancellable` counts as true. */
export interface NikonDecodeOptions extends Cancellable {
  pictureControl?: string;
  activeDLighting?: string;
  sdkNoiseReduction?: string;
  pcApplyLevel?: number | null;
  fixedKelvin?: number | null;
}

type LibrawSetting =
  | 'librawBayerDemosaic'
  | 'librawXtransPasses'
  | 'librawFbddNr'
  | 'librawHighlightMode'
  | 'librawAutoEvEnabled';

/** What is null or missing is taken from the stored `RawSettings`. */
export type RawDeveloperOptions = { [Name in LibrawSetting]?: RawSettings[Name] | null } & Cancellable;

/** Whether the lens correction that a file describes is in the decoded pixels already. */
export type EmbeddedLensCorrectionStatus = 'applied' | 'not_applied' | 'unknown';

export interface RawDeveloperDecode extends MatchableDecode, RawDeveloperReport {}

/** What the raw developer says about a picture that it has made. */
export interface RawDeveloperReport {
  engine: 'libraw' | 'dng-sdk';
  embeddedLensCorrectionStatus: EmbeddedLensCorrectionStatus;
  embeddedLensCorrectionApplied: boolean | null;
  asShotKelvin: number | null;
  /** The camera's own crop in fractions of the image. */
  cameraCrop: Rectangle | null;
  cfaPattern: 'bayer' | 'xtrans' | 'non-cfa' | null;
  /** What the raw developer has derived the brightness from, in its own words. */
  exposureSource: string | null;
}

/** Null leaves the decoder's own choice for the image in force. */
export interface AppleRawDecodeOptions extends Cancellable {
  decoderVersion?: string | null;
  luminanceNoiseReductionAmount?: number | null;
  colorNoiseReductionAmount?: number | null;
  sharpnessAmount?: number | null;
  contrastAmount?: number | null;
  localToneMapAmount?: number | null;
  boostAmount?: number | null;
  detailAmount?: number | null;
  moireReductionAmount?: number | null;
  boostShadowAmount?: number | null;
  gamutMappingEnabled?: boolean | null;
  lensCorrectionEnabled?: boolean | null;
}

/** What the system's RAW decoder can do for a file. */
export interface AppleRawProbeResult {
  selectedDecoderVersion: string | null;
  supportedDecoderVersions: string[];
  luminanceNoiseReductionSupported: boolean;
  colorNoiseReductionSupported: boolean;
  sharpnessSupported: boolean;
  contrastSupported: boolean;
  detailSupported: boolean;
  moireReductionSupported: boolean;
  localToneMapSupported: boolean;
  lensCorrectionSupported: boolean;
}

export interface AppleRawDecode extends MatchableDecode {
  engine: 'apple-raw';
  raw16LinearInput: boolean;
  appleRaw: AppleRawProbeResult;
}

/** The white balance with which a Nikon recorded a shot, in kelvins. */
export interface NikonAsShotInfo {
  asShotKelvin: number;
  minKelvin: number;
  maxKelvin: number;
  /** The SDK's number for the way in which colours were reproduced. */
  asShotColorRecurrence: number | null;
  /** Such as "srgb". */
  asShotColorSpace: string;
}

/** Which of the engines that need a program of their maker this installation has. LibRaw is always there. */
export interface InstalledEngines {
  nikonSdk: boolean;
  appleRaw: boolean;
}

/** A decode that will be asked for soon, with the options that it will be asked with. */
export type DecodeOrder = { filePath: string } & (
  | { engine: 'nikon-sdk'; options?: NikonDecodeOptions }
  | { engine: 'libraw'; options?: RawDeveloperOptions }
  | { engine: 'apple-raw'; options?: AppleRawDecodeOptions }
  | { engine: 'heif-native' }
);
