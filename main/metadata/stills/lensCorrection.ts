import { EMBEDDED_LENS_CORRECTION_PROBE_VERSION } from '../../../common/metadata/embeddedLensCorrection.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Bytes, Exif, Maker } from '../../containers/index.ts';
import { readCoefficients } from './lensCoefficients.ts';

/** Whose RAW files tell about lens corrections. */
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

/** Completes the switches, which the maker note has told, with the coefficients and what follows from both. */
export function readLensCorrection(
  bytes: Bytes,
  exif: Exif,
  told: FileMetadata,
  isRaw: boolean,
): FileMetadata {
  const maker = exif.makerNote?.maker;
  if (!maker || !MAKERS.includes(maker)) return {};
  const embeddedLensCorrectionApplied = maker === 'nikon' ? hasCorrected(told) : false;
  if (!isRaw) return { embeddedLensCorrectionApplied };

  const coefficients = readCoefficients(bytes, maker);
  const hasCoefficients = Object.values(coefficients).some(Array.isArray);
  const hasSwitches = SWITCHES.some((name) => told[name]);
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
