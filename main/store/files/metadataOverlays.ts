import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  overlayCaptureTime,
  overlayCaptureTimes,
  overlayPosition,
  overlayPositions,
} from '../../../common/metadata/metadataOverlays.ts';
import { getGpxAssignment, getGpxAssignmentsByFilePaths } from './gpxAssignments.ts';
import { getTimeOverride, getTimeOverridesByFilePaths } from './timeOverrides.ts';

export function applyGpxAssignmentToMetadata(
  filePath: string,
  metadata: FileMetadata,
): { metadata: FileMetadata; changed: boolean } {
  const overlaid = overlayPosition(metadata, getGpxAssignment(filePath));
  return { metadata: overlaid, changed: overlaid !== metadata };
}

export function applyTimeOverrideToMetadata(filePath: string, metadata: FileMetadata): FileMetadata {
  return overlayCaptureTime(metadata, getTimeOverride(filePath));
}

/** By file path. */
type MetadataMap = Record<string, FileMetadata>;

export function overlayAllGpxAssignmentsOnMetadataMap(map: MetadataMap): MetadataMap {
  return overlayPositions(map, getGpxAssignmentsByFilePaths(Object.keys(map)));
}

export function applyTimeOverridesToMetadataMap(map: MetadataMap): MetadataMap {
  return overlayCaptureTimes(map, getTimeOverridesByFilePaths(Object.keys(map)));
}
