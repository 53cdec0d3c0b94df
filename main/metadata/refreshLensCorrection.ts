/*
 * Brings the lens correction data of a stored record up to date by reading the file once more.
 * Requests for the same path share one run, which first loads the record and stops as soon as that
 * settles the answer. Otherwise the file is read, the lens fields are merged into the stored
 * record, and its probe version is raised so that the next request finds it complete.
 */
import type { EmbeddedLensCorrectionRefreshResult } from '../../bridge/contract/metadata.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { extensionOf, STILL_RAW_EXTENSIONS } from '../../common/library/mediaKinds.ts';
import { EMBEDDED_LENS_CORRECTION_PROBE_VERSION } from '../../common/metadata/embeddedLensCorrection.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { applyTimeOverrideToMetadata, getCachedEntryReadOnly, setCachedEntry } from '../store/index.ts';
import { loadSingleMetadata } from './loadSingleMetadata.ts';
import { isFromCamera, usableRecord } from './record.ts';
import { readStillMetadata } from './stills/index.ts';

type Refresh = Promise<EmbeddedLensCorrectionRefreshResult>;

/**
 * Keyed by path, so two windows asking for one photo don't read and store it twice.
 */
const refreshing = new SingleFlight<EmbeddedLensCorrectionRefreshResult>();

/**
 * Completes a RAW file's record with what the camera says about lens corrections, which earlier versions didn't read.
 */
export function refreshEmbeddedLensCorrectionMetadata(filePath: string): Refresh {
  return refreshing.run(filePath, () => refreshRecord(filePath));
}

async function refreshRecord(filePath: string): Refresh {
  if (!filePath) return { status: 'failed', metadata: null, error: 'invalid_file_path' };
  const metadata = await loadSingleMetadata(filePath);
  if (!metadata) return { status: 'failed', metadata, error: 'metadata_unavailable' };
  // A status of 'none' counts as known too. A record of another version, or one without a status,
  // goes on to be read.
  const known = probeStatusOf(metadata);
  if (known) return { status: known, metadata };
  if (!mayHoldCorrections(metadata)) return { status: 'unsupported', metadata };

  const read = await readStillMetadata(filePath);
  // Null when the file can't be read or its record is gone. The answer is then a failure, but
  // still carries the metadata loaded before.
  const refreshed = read && storeLensData(filePath, read.metadata);
  if (!refreshed) return { status: 'failed', metadata, error: 'exiftool_probe_failed' };
  return { status: probeStatusOf(refreshed) ?? 'none', metadata: refreshed };
}

const probeStatusOf = (metadata: FileMetadata) =>
  metadata.embeddedLensCorrectionProbeVersion === EMBEDDED_LENS_CORRECTION_PROBE_VERSION
    ? metadata.embeddedLensCorrectionProbeStatus
    : null;

function mayHoldCorrections(metadata: FileMetadata): boolean {
  // An .rw2 file of a known camera maker passes; a .dng doesn't, nor does a RAW file whose maker
  // isn't recognised.
  const extension = extensionOf(metadata.filePath ?? '');
  // A DNG brings corrections of its own kind.
  return STILL_RAW_EXTENSIONS.includes(extension) && extension !== '.dng' && isFromCamera(metadata);
}

/** Adds the lens data to the newest stored record, which may have changed while the file was read. */
function storeLensData(filePath: string, read: FileMetadata): FileMetadata | null {
  // Nothing is awaited between here and the write below, so no other change can slip in and be
  // lost.
  const entry = getCachedEntryReadOnly(filePath);
  const record = usableRecord(entry?.metadata);
  if (!entry || !record) return null;
  // Lens fields that the new reading lacks become undefined and so vanish from the JSON, rather
  // than keeping old values. The version is set even if nothing was found, or the file would be
  // read at each request.
  const refreshed: FileMetadata = {
    ...record,
    embeddedLensCorrectionApplied: read.embeddedLensCorrectionApplied,
    autoDistortionControl: read.autoDistortionControl,
    distortionCorrection: read.distortionCorrection,
    vignetteControl: read.vignetteControl,
    chromaticAberrationCorrection: read.chromaticAberrationCorrection,
    digitalLensOptimizer: read.digitalLensOptimizer,
    embeddedDistortionCoefficients: read.embeddedDistortionCoefficients,
    embeddedVignetteCoefficients: read.embeddedVignetteCoefficients,
    embeddedTcaCoefficients: read.embeddedTcaCoefficients,
    embeddedLensCorrectionCropMode: read.embeddedLensCorrectionCropMode,
    embeddedLensCorrectionProbeVersion: EMBEDDED_LENS_CORRECTION_PROBE_VERSION,
    embeddedLensCorrectionProbeStatus: read.embeddedLensCorrectionProbeStatus ?? 'none',
  };
  // Stored without the user's time override, which is applied only to the answer, so the file's
  // own time stays in the record.
  setCachedEntry({ ...entry, metadata: JSON.stringify(refreshed) });
  return applyTimeOverrideToMetadata(filePath, refreshed);
}
