import { isEqual } from 'es-toolkit';
import { useFileStore } from '../../state/index.ts';

/** Has a file's full record read, which holds its focus point. After a failure the last known one stays. */
export async function refreshMetadata(filePath: string, signal: AbortSignal): Promise<void> {
  try {
    const metadata = await window.vexaAPI.getMetadata(filePath);
    const { fileMetadataMap, batchSetFileMetadata } = useFileStore.getState();
    // Storing a record has the list sorted and filtered again.
    if (metadata && !signal.aborted && !isEqual(metadata, fileMetadataMap.get(filePath)))
      batchSetFileMetadata([{ filePath, metadata }]);
  } catch (error) {
    console.warn(`[viewer] No metadata of ${filePath}:`, error);
  }
}
