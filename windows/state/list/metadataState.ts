import { type FileMetadata, hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { AcquisitionStatus, MetadataStatus } from './fileListInputs.ts';

/** A file's metadata state: "loaded" once it has both metadata and a thumbnail, "noData" once one of them has failed. */
export function metadataStateOf(
  metadata: FileMetadata | undefined,
  status: MetadataStatus | undefined,
  thumbPath: string | undefined,
  acquisition: AcquisitionStatus | undefined,
): MetadataStatus | 'loaded' {
  if (status) return status;
  if (hasUsableMetadata(metadata) && thumbPath) return 'loaded';
  return metadata?.extractionFailed || acquisition?.thumbnailFailed ? 'noData' : 'pending';
}
