import type { AppleRawProbeResult } from '../decoding/rawDecoding.ts';

/** A decoder that can do everything. */
export const CAPABLE_APPLE_RAW: AppleRawProbeResult = {
  selectedDecoderVersion: '8',
  supportedDecoderVersions: ['8'],
  luminanceNoiseReductionSupported: true,
  colorNoiseReductionSupported: true,
  sharpnessSupported: true,
  contrastSupported: true,
  detailSupported: true,
  moireReductionSupported: true,
  localToneMapSupported: true,
  lensCorrectionSupported: true,
};
