/*
 * Works out what is known about lens correction: whether the camera has already applied it and,
 * for raw files, the coefficients and how much was found. The fields of the maker note must have
 * been read before, because the switches are taken from them.
 */
import { isCameraMaker } from '../../../common/metadata/cameraMakers.ts';
import { EMBEDDED_LENS_CORRECTION_PROBE_VERSION } from '../../../common/metadata/embeddedLensCorrection.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Bytes, Exif } from '../../containers/index.ts';
import { readCoefficients } from './lensCoefficients.ts';

const SWITCHES = [
  'autoDistortionControl',
  'distortionCorrection',
  'vignetteControl',
  'chromaticAberrationCorrection',
  'digitalLensOptimizer',
] as const;

/** Completes the switches, read from the maker note, with the coefficients and what follows from both. */
export function readLensCorrection(
  bytes: Bytes,
  exif: Exif,
  fields: FileMetadata,
  isRaw: boolean,
): FileMetadata {
  const note = exif.makerNote;
  if (!note || !isCameraMaker(note.maker)) return {};
  const embeddedLensCorrectionApplied = note.maker === 'nikon' ? hasCorrected(fields) : false;
  // A finished picture gets only this flag; the file isn't searched for coefficients.
  if (!isRaw) return { embeddedLensCorrectionApplied };

  const coefficients = readCoefficients(bytes, note.maker, note.directory);
  // Lists that weren't found are null or absent, so one real array is enough.
  const hasCoefficients = Object.values(coefficients).some(Array.isArray);
  const hasSwitches = SWITCHES.some((name) => fields[name]);
  return {
    ...coefficients,
    embeddedLensCorrectionApplied,
    embeddedLensCorrectionProbeVersion: EMBEDDED_LENS_CORRECTION_PROBE_VERSION,
    embeddedLensCorrectionProbeStatus: hasCoefficients
      ? 'coefficients'
      : hasSwitches
        ? 'metadata_only'
        : 'none',
  };
}

/**
 * Three answers: true for a switch that begins with "On", false for any other text, and null when
 * the switch is missing.
 */
const hasCorrected = ({ autoDistortionControl }: FileMetadata) =>
  autoDistortionControl?.startsWith('On') ?? null;
