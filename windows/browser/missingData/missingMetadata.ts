import { type FileStore, hasUsableMetadata, isFromNikonZ, useFileStore } from '../../state/index.ts';
import { filesInFolders } from './filesInFolders.ts';

/** Files whose metadata was never read, or not to the end. */
export function withoutMetadata({ files, fileMetadataMap }: FileStore, folders: readonly string[]): string[] {
  return filesInFolders(files, folders)
    .map(({ filePath }) => filePath)
    .filter((filePath) => !hasUsableMetadata(fileMetadataMap.get(filePath)));
}

/** Stills of Nikon's Z cameras whose metadata was read before bursts were known. */
export function withoutBurst(store: FileStore, folders: readonly string[]): string[] {
  return filesInFolders(store.files, folders)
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
  const { metadataStatusMap, markMetadataPending, setMetadataProgress } = useFileStore.getState();
  const unread = filePaths.filter((filePath) => metadataStatusMap.get(filePath) !== 'pending');
  if (unread.length === 0) return;
  markMetadataPending(unread);
  setMetadataProgress(0);
  window.vexaAPI.batchLoadMetadata(unread);
}
