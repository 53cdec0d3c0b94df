/** Records whose probe has another version are read again. */
export const EMBEDDED_LENS_CORRECTION_PROBE_VERSION = 2;

/** What a RAW file says about lens corrections. The meaning of each list of coefficients is its maker's. */
export interface EmbeddedLensCorrection {
  cameraMake: string | null;
  /** Whether the camera has corrected its own output; null when the file doesn't state it. */
  embeddedLensCorrectionApplied: boolean | null;
  autoDistortionControl: string | null;
  distortionCorrection: string | null;
  vignetteControl: string | null;
  chromaticAberrationCorrection: string | null;
  digitalLensOptimizer: string | null;
  embeddedDistortionCoefficients: number[] | null;
  embeddedVignetteCoefficients: number[] | null;
  embeddedTcaCoefficients: number[] | null;
  /** Fujifilm only. */
  embeddedLensCorrectionCropMode: number | null;
}
