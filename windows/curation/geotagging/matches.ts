import type { GpxAssignment, GpxImportPreview, GpxImportRow } from '../../../common/metadata/gpx.ts';

type Assignment = Omit<GpxAssignment, 'updatedAt'>;

export const matchedPaths = ({ rows }: GpxImportPreview) =>
  rows.filter(({ status }) => status === 'matched').map(({ filePath }) => filePath);

/** The chosen matches, as they are stored. */
export function assignmentsOf(
  { gpxPath, rows }: GpxImportPreview,
  chosen: ReadonlySet<string>,
): Assignment[] {
  return rows
    .filter(({ filePath }) => chosen.has(filePath))
    .map((row) => assignmentOf(row, gpxPath))
    .filter((assignment) => assignment !== null);
}

function assignmentOf(row: GpxImportRow, sourcePath: string): Assignment | null {
  const { filePath, status, latitude, longitude, gpsTime, captureTime, deltaMs, method } = row;
  const isWhole =
    latitude !== null && longitude !== null && gpsTime && captureTime && deltaMs !== null && method;
  if (status !== 'matched' || !isWhole) return null;
  return { filePath, sourcePath, latitude, longitude, gpsTime, captureTime, deltaMs, method };
}
