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
  /** Names the decode under which a match is stored. */
  cameraMatchKey: string;
}

export interface NikonDecodeOptions {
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
export type RawDeveloperOptions = { [Name in LibrawSetting]?: RawSettings[Name] | null } & {
  /** Whether a newer request that is cancellable too may stop this one. */
  cancellable?: boolean;
};

export interface RawDeveloperDecode extends MatchableDecode {
  engine: 'libraw' | 'dng-sdk';
  embeddedLensCorrectionStatus: 'applied' | 'not_applied' | 'unknown';
  embeddedLensCorrectionApplied: boolean | null;
  asShotKelvin: number | null;
  /** The camera's own crop in fractions of the image. */
  cameraCrop: Rectangle | null;
  cfaPattern: 'bayer' | 'xtrans' | 'non-cfa' | null;
  exposureSource: unknown;
}

/** Null leaves the decoder's own choice for the image in force. */
export interface AppleRawDecodeOptions {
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
  asShotColorRecurrence: unknown;
  asShotColorSpace: unknown;
}
