import { chunk } from 'es-toolkit';
import type { GpxImportPreview, GpxImportRequest } from '../../../common/metadata/gpx.ts';

/** The track is read anew for each batch, so they are larger than others. */
const BATCH_SIZE = 2_000;

/** Finds where on the track the photos were taken. Nothing is stored. */
export async function previewMatches(
  wanted: GpxImportRequest,
  signal: AbortSignal,
): Promise<GpxImportPreview> {
  const previews: GpxImportPreview[] = [];
  for (const targets of chunk(wanted.targets, BATCH_SIZE)) {
    previews.push(await window.vexaAPI.gpxPreviewImport({ ...wanted, targets }));
    signal.throwIfAborted();
  }
  return previews.reduce(joined);
}

function joined(one: GpxImportPreview, other: GpxImportPreview): GpxImportPreview {
  const sum = (name: keyof GpxImportPreview['summary']) => one.summary[name] + other.summary[name];
  return {
    ...one,
    rows: [...one.rows, ...other.rows],
    summary: {
      total: sum('total'),
      matched: sum('matched'),
      skippedExistingGps: sum('skippedExistingGps'),
      missingCaptureTime: sum('missingCaptureTime'),
      unmatched: sum('unmatched'),
    },
  };
}
