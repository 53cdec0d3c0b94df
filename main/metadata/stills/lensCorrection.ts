import { EMBEDDED_LENS_CORRECTION_PROBE_VERSION } from '../../../common/metadata/embeddedLensCorrection.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Bytes, Exif, Maker } from '../../containers/index.ts';
import { readCoefficients } from './lensCoefficients.ts';

/** The makers whose RAW files hold lens corrections. */
const MAKERS: Maker[] = [
  'canon',
  'fujifilm',
  'leica',
  'nikon',
  'olympus',
  'panasonic',
  'pentax',
  'ricoh',
  'sony',
];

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
  if (!note?.maker || !MAKERS.includes(note.maker)) return {};
  const embeddedLensCorrectionApplied = note.maker === 'nikon' ? hasCorrected(fields) : false;
  if (!isRaw) return { embeddedLensCorrectionApplied };

  const coefficients = readCoefficients(bytes, note);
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

const hasCorrected = ({ autoDistortionControl }: FileMetadata) =>
  autoDistortionControl?.startsWith('On') ?? null;
