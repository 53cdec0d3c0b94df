// What an export takes over from the file that it was made from.
import { isNefPath } from '../../common/decoding/fileKinds.ts';
import type { ExifSourceMetadata, ExportSource } from '../../common/export/exportFile.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { getNikonOutputProfile } from '../decoders/index.ts';
import {
  applyGpxAssignmentToMetadata,
  applyTimeOverrideToMetadata,
  getCachedEntryByFilePath,
  parseStoredMetadata,
} from '../store/index.ts';

/** The camera's data with the user's corrections of place and time. Null when nothing is known; never throws. */
export function metadataOfExport({
  originalPath,
  metadataOverride,
}: ExportSource): ExifSourceMetadata | null {
  const stored = originalPath ? correctedMetadata(originalPath) : null;
  // The rendered pixels are upright.
  return stored || metadataOverride ? { ...stored, ...metadataOverride, orientation: 1 } : null;
}

/** The camera's data without the user's corrections. */
export const storedMetadataOf = ({ originalPath }: ExportSource): FileMetadata | null =>
  originalPath ? parseStoredMetadata(getCachedEntryByFilePath(originalPath)?.metadata) : null;

function correctedMetadata(filePath: string): ExifSourceMetadata | null {
  try {
    const stored = storedMetadataOf({ originalPath: filePath });
    if (!stored) return null;
    const positioned = applyGpxAssignmentToMetadata(filePath, stored).metadata;
    return withCaptureZone(applyTimeOverrideToMetadata(filePath, positioned));
  } catch (error) {
    console.warn('[export] EXIF injection failed:', error);
    return null;
  }
}

/** A corrected time has no zone: the camera's was as likely wrong as its clock. */
function withCaptureZone(metadata: FileMetadata): FileMetadata {
  const { creationTime, creationTimeOverridden, captureZone } = metadata;
  if (!creationTime || creationTimeOverridden || !captureZone) return metadata;
  return { ...metadata, creationTime: creationTime + captureZone };
}

/** Only what the camera maker's SDK has developed is in the maker's own sRGB. */
export async function colorProfileOfExport(source: ExportSource): Promise<Uint8Array | undefined> {
  if (source.sourceEngine !== 'nikon-sdk' || !isNefPath(source.originalPath ?? '')) return undefined;
  return (await getNikonOutputProfile())?.profileData;
}
