/*
 * Declares the steps of a GPX import: choose a file, preview, apply, and later delete or list
 * positions. The rows to apply come without `updatedAt`, so the receiving side has to supply it.
 */
import type { GpxAssignment, GpxImportPreview, GpxImportRequest } from '../../common/metadata/gpx.ts';
import { request } from './kinds.ts';

export const gpxPositions = {
  gpxSelectFile: request<[], string | null>('gpx:select-file'),
  gpxPreviewImport: request<[wanted: GpxImportRequest], GpxImportPreview>('gpx:preview-import'),
  gpxApplyImport: request<[rows: Omit<GpxAssignment, 'updatedAt'>[]], { applied: number }>(
    'gpx:apply-import',
  ),
  gpxDelete: request<[filePaths: string[]], { deleted: number }>('gpx:delete'),
  gpxListPaths: request<[], string[]>('gpx:list-paths'),
};
