import { type FileMetadata, hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type FileStore, isFromNikonZ, useFileStore } from '../../state/index.ts';
import { scopedFiles } from './scopedFiles.ts';

/** Files whose metadata was never read, or could not be read the last time. */
export function collectMetadataBackfillTargets(
  { files, fileMetadataMap }: FileStore,
  folders: readonly string[],
): string[] {
  return scopedFiles(files, folders)
    .map(({ filePath }) => filePath)
    .filter((filePath) => needsMetadataRefresh(fileMetadataMap.get(filePath)));
}

/**
 * Whether a file's metadata has to be read. What an earlier version has read is not asked for: the main process reads it
 * again by itself. The file index does not record failures, but a file that could not be read has no resolution there.
 * Other files without a resolution are few, and asking for them costs no reading.
 */
export function needsMetadataRefresh(record: FileMetadata | undefined): boolean {
  if (!record || !hasUsableMetadata(record)) return true;
  const { extractionFailed = false, _partialFromIndex, resolution } = record;
  return extractionFailed || (_partialFromIndex === true && resolution === 'Unknown');
}

/** Stills of Nikon's Z cameras whose metadata was read before bursts were known. */
export function collectNikonBurstBackfillTargets(store: FileStore, folders: readonly string[]): string[] {
  return scopedFiles(store.files, folders)
    .filter(({ filePath, mediaType }) => {
      const metadata = store.fileMetadataMap.get(filePath);
      return (
        mediaType === 'still' &&
        metadata !== undefined &&
        !('burstGroupId' in metadata) &&
        isFromNikonZ(metadata)
      );
    })
    .map(({ filePath }) => filePath);
}

/** Has the metadata of files read that aren't being read already. */
export function readMetadata(filePaths: readonly string[]): void {
  const unread = filePaths.filter((filePath) => !isBeingRead(filePath));
  if (unread.length > 0) requestMetadata(unread);
}

export const isBeingRead = (filePath: string) =>
  useFileStore.getState().metadataStatusMap.get(filePath) === 'pending';

/** The main process reports each file once, even when it was reading that file already. */
export function requestMetadata(filePaths: string[]): void {
  const { markMetadataPending, setMetadataProgress } = useFileStore.getState();
  markMetadataPending(filePaths);
  setMetadataProgress(0);
  window.vexaAPI.batchLoadMetadata(filePaths);
}
