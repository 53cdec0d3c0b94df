import { type FileMetadata, hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { MetadataStatus } from './fileListInputs.ts';

/** A file's metadata state: "loaded" once it has both metadata and a thumbnail. */
export function metadataStateOf(
  metadata: FileMetadata | undefined,
  status: MetadataStatus | undefined,
  thumbPath: string | undefined,
): MetadataStatus | 'loaded' {
  return status ?? (hasUsableMetadata(metadata) && thumbPath ? 'loaded' : 'pending');
}
