/*
 * Merges user data into file records by path, without mutating either. The two map functions look
 * up the entry for each file and hand it to their single-record counterpart, and overlayEach then
 * tells by object identity whether anything changed. A single-record function that always copied
 * would therefore make every map look changed. Paths that have an overlay but no file are ignored.
 */
import type { FileMetadata } from './fileMetadata.ts';
import type { GpxAssignment } from './gpx.ts';
import type { TimeOverride } from './timeOverride.ts';

/*
 * What the user lays over the metadata of files: positions from GPX tracks and corrected capture times. Records and
 * maps in which nothing changes come back as they are, not as copies.
 */

type ByPath<Value> = Record<string, Value>;
type Position = Pick<GpxAssignment, 'latitude' | 'longitude'>;
type CaptureTime = Pick<TimeOverride, 'overriddenCreationTime'>;

export function overlayPosition(metadata: FileMetadata, assigned: Position | null | undefined): FileMetadata {
  // No assignment means that the record keeps the position it has, not that the position is
  // cleared.
  if (!assigned) return metadata;
  const { latitude, longitude } = assigned;
  const isSame = metadata.latitude === latitude && metadata.longitude === longitude;
  return isSame ? metadata : { ...metadata, latitude, longitude };
}

export function overlayCaptureTime(
  metadata: FileMetadata,
  override: CaptureTime | null | undefined,
): FileMetadata {
  const creationTime = override ? override.overriddenCreationTime : metadata.creationTime;
  const creationTimeOverridden = Boolean(override);
  // A missing flag counts as false, so a record isn't copied just to gain one. An override equal
  // to the file's own time still makes a copy, because the flag turns true.
  const isSame =
    metadata.creationTime === creationTime &&
    Boolean(metadata.creationTimeOverridden) === creationTimeOverridden;
  return isSame ? metadata : { ...metadata, creationTime, creationTimeOverridden };
}

export function overlayPositions(files: ByPath<FileMetadata>, assigned: ByPath<Position>) {
  return overlayEach(files, (metadata, filePath) => overlayPosition(metadata, assigned[filePath]));
}

export function overlayCaptureTimes(files: ByPath<FileMetadata>, overrides: ByPath<CaptureTime>) {
  return overlayEach(files, (metadata, filePath) => overlayCaptureTime(metadata, overrides[filePath]));
}

function overlayEach(
  files: ByPath<FileMetadata>,
  overlay: (metadata: FileMetadata, filePath: string) => FileMetadata,
): ByPath<FileMetadata> {
  const overlaid = Object.entries(files).map(
    ([filePath, metadata]) => [filePath, overlay(metadata, filePath)] as const,
  );
  const hasChanged = overlaid.some(([filePath, metadata]) => metadata !== files[filePath]);
  return hasChanged ? Object.fromEntries(overlaid) : files;
}
