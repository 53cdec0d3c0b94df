/** What a file says about the camera's own lens correction, apart from the numbers' meaning. */
import { isNotNil, pick } from 'es-toolkit';
import type { EmbeddedLensCorrectionStatus } from '../../../decoding/rawDecoding.ts';
import {
  EMBEDDED_LENS_CORRECTION_PROBE_VERSION,
  type EmbeddedLensCorrection,
} from '../../../metadata/embeddedLensCorrection.ts';
import type { FileMetadata } from '../../../metadata/fileMetadata.ts';

/** A file's whole metadata will do. */
export type EmbeddedLensCorrectionMetadata = Partial<EmbeddedLensCorrection>;

const SWITCHES = [
  'embeddedLensCorrectionApplied',
  'autoDistortionControl',
  'distortionCorrection',
  'vignetteControl',
  'chromaticAberrationCorrection',
  'digitalLensOptimizer',
] as const;
const LISTS = [
  'embeddedDistortionCoefficients',
  'embeddedVignetteCoefficients',
  'embeddedTcaCoefficients',
] as const;

/** The part of a file's metadata that is about lens correction; null when there is nothing to act on. */
export function pickEmbeddedLensCorrectionMetadata(
  metadata: EmbeddedLensCorrectionMetadata | null,
): EmbeddedLensCorrectionMetadata | null {
  if (!metadata) return null;
  const hasContent =
    SWITCHES.some((name) => isNotNil(metadata[name])) || LISTS.some((name) => metadata[name]?.length);
  return hasContent
    ? pick(metadata, ['cameraMake', ...SWITCHES, ...LISTS, 'embeddedLensCorrectionCropMode'])
    : null;
}

export function inferEmbeddedLensCorrectionStatusFromMetadata(
  metadata: EmbeddedLensCorrectionMetadata | null,
): EmbeddedLensCorrectionStatus {
  if (metadata?.embeddedLensCorrectionApplied) return 'applied';
  return pickEmbeddedLensCorrectionMetadata(metadata) ? 'not_applied' : 'unknown';
}

/** The decoder knows best what it has delivered; the metadata speaks where the decoder doesn't. */
export function mergeEmbeddedLensCorrectionStatus(
  ofDecode: EmbeddedLensCorrectionStatus | null | undefined,
  ofMetadata: EmbeddedLensCorrectionStatus,
): EmbeddedLensCorrectionStatus {
  return ofDecode === 'applied' || ofDecode === 'not_applied' ? ofDecode : ofMetadata;
}

/** False for a record that an earlier version has read: its file may hold more. */
export function hasCompletedEmbeddedLensCorrectionProbe(metadata: FileMetadata | null): boolean {
  return (
    metadata?.embeddedLensCorrectionProbeVersion === EMBEDDED_LENS_CORRECTION_PROBE_VERSION &&
    isNotNil(metadata.embeddedLensCorrectionProbeStatus)
  );
}
