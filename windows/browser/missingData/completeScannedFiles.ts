import { onceLoaded, useFileStore } from '../../state/index.ts';
import { readMetadata, withoutMetadata } from './missingMetadata.ts';
import { makeMissingPreviews } from './missingPreviews.ts';

/**
 * Asks for what scanned files lack: first their metadata, and once that is read their thumbnails and scrub strips, so
 * that the two don't slow each other down. Returns what ends it.
 */
export function completeScannedFiles(): () => void {
  /** Of each scan whose files wait for their previews, its folders; none for a scan of everything. */
  let waiting: (readonly string[])[] = [];

  const endings = [
    window.vexaAPI.onScanComplete(
      onceLoaded(({ folderPaths }) => {
        const store = useFileStore.getState();
        // What could not be read is tried again.
        store.clearMetadataStatuses();
        const unread = withoutMetadata(store, folderPaths);
        if (unread.length === 0) return makeMissingPreviews(folderPaths);
        console.log(`[post-scan] metadata needs refresh: ${unread.length}`);
        waiting.push(folderPaths);
        readMetadata(unread);
      }),
    ),
    window.vexaAPI.onBatchMetadataComplete(
      onceLoaded(() => {
        if (waiting.length === 0) return;
        const isEverything = waiting.some((folders) => folders.length === 0);
        const folders = isEverything ? [] : [...new Set(waiting.flat())];
        waiting = [];
        makeMissingPreviews(folders);
      }),
    ),
  ];
  return () => {
    for (const end of endings) end();
  };
}
