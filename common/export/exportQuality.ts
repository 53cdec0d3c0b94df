// What the export settings mean for the encoders: qualities from 0 to 1, and byte budgets.
import { isPositiveNumber } from '../base/numbers.ts';
import type { ChromaSubsampling } from './exportFile.ts';
import type { ExportSettings } from './exportSettings.ts';

const EXPORT_BYTES_PER_MB = 1_000_000;
export const EXPORT_TARGET_JPEG_MAX_QUALITY = 0.99;
export const EXPORT_TARGET_JPEG_MIN_QUALITY = 0.3;
export const EXPORT_TARGET_JPEG_MAX_ATTEMPTS = 9;

/** In bits for each pixel of the output. */
const EXPORT_HEIF_AUTO_TARGET_BPP = {
  heif422: { high: 2.6, standard: 2.05, compressed: 1.65 },
  heif420: { high: 1.95, standard: 1.5, compressed: 1.1 },
};

const QUALITIES = {
  high: 0.99,
  standard: 0.98,
  compressed: 0.92,
  'target-size': EXPORT_TARGET_JPEG_MAX_QUALITY,
};

/** For HEIF, the highest quality that is tried. */
export const resolveExportJpegQuality = (quality: ExportSettings['quality']): number =>
  QUALITIES[quality] ?? QUALITIES.standard;

export const isHeifExportFormat = (format: ExportSettings['format']) =>
  format === 'heif422' || format === 'heif420';

export function resolveExportHeifChromaSubsampling(
  format: ExportSettings['format'],
): ChromaSubsampling | null {
  if (!isHeifExportFormat(format)) return null;
  return format === 'heif420' ? '420' : '422';
}

const exportQualityUsesTargetSize = ({ quality }: ExportSettings) => quality === 'target-size';

/** The most bytes that a file may have to be under the target size; null without one. */
export function resolveExportTargetBytes(settings: ExportSettings): number | null {
  return exportQualityUsesTargetSize(settings) ? under(settings.targetSizeMb * EXPORT_BYTES_PER_MB) : null;
}

/** Every HEIF has a budget: the target size, or one that follows from its pixels. */
export function resolveExportHeifTargetBytes(
  settings: ExportSettings,
  width: number,
  height: number,
): number | null {
  const { format, quality } = settings;
  if (quality === 'target-size') return resolveExportTargetBytes(settings);
  const hasSize = [width, height].every(isPositiveNumber);
  if (!isHeifExportFormat(format) || !hasSize) return null;
  return under((Math.round(width) * Math.round(height) * EXPORT_HEIF_AUTO_TARGET_BPP[format][quality]) / 8);
}

const under = (bytes: number) => Math.max(1, Math.floor(bytes) - 1);

/** The error of a search for a size in which even the lowest quality came out too large. */
export function couldNotFitText(kind: 'JPEG' | 'HEIF', targetBytes: number, smallestBytes: number): string {
  const megabytes = (bytes: number) => `${(bytes / EXPORT_BYTES_PER_MB).toFixed(1)} MB`;
  return `Could not fit ${kind} under ${megabytes(targetBytes)}. Smallest candidate was ${megabytes(smallestBytes)}.`;
}
