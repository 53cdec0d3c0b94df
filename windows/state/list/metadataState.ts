import type { FileMetadata } from '../../../common/fileMetadata.ts';
import type { MetadataStatus } from './fileListInputs.ts';

/** How far a file is: "loaded" once it has both metadata and a thumbnail. */
export function metadataStateOf(
  metadata: FileMetadata | undefined,
  status: MetadataStatus | undefined,
  thumbPath: string | undefined,
): MetadataStatus | 'loaded' {
  return status ?? (hasUsableMetadata(metadata) && thumbPath ? 'loaded' : 'pending');
}

/** Whether a record holds what every file tells about itself. */
export function hasUsableMetadata(record: FileMetadata | undefined): boolean {
  if (!record) return false;
  const { fileName, filePath, fileSize, codec, resolution } = record;
  return Boolean(fileName && filePath && Number.isFinite(fileSize) && codec && resolution);
}
