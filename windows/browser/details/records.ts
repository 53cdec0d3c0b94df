import { type FileMetadata, hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { DisplayFileEntry, FileStore } from '../../state/index.ts';

/** What is known of a file. An edit variant has the record of its original. */
export function recordOf(state: FileStore, file: DisplayFileEntry): FileMetadata | undefined {
  return state.fileMetadataMap.get(state.resolveVariantSourcePath(file.filePath));
}

/** Whether a record holds real metadata, and not just a failed extraction. */
export function hasReadableMetadata(record: FileMetadata | undefined): record is FileMetadata {
  return hasUsableMetadata(record) && !record?.extractionFailed;
}

/** Records from the file index hold a part; those that earlier versions read from Nikons lack the focus distance. */
export function isFullRecord({ mediaType }: DisplayFileEntry, record: FileMetadata | undefined): boolean {
  if (!hasReadableMetadata(record) || record._partialFromIndex) return false;
  const isNikonStill = mediaType === 'still' && /nikon/i.test(record.cameraMake ?? '');
  return !isNikonStill || record.focusDistance !== undefined;
}
