import { type FileMetadata, hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { MetadataStatus } from './fileListInputs.ts';

/** How far a file is: "loaded" once it has both metadata and a thumbnail. */
export function metadataStateOf(
  metadata: FileMetadata | undefined,
  status: MetadataStatus | undefined,
  thumbPath: string | undefined,
): MetadataStatus | 'loaded' {
  return status ?? (hasUsableMetadata(metadata) && thumbPath ? 'loaded' : 'pending');
}
