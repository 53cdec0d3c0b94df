import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { afterHydration, useFileStore } from '../../state/index.ts';
import { collectMetadataBackfillTargets, readMetadata } from './missingMetadata.ts';
import { enqueueMissingPreviewsForFolders } from './missingPreviews.ts';

/**
 * Asks for what scanned files lack: first their metadata, and once that is read their thumbnails and scrub strips, so
 * that the two don't slow each other down. Returns its cleanup.
 */
export function backfillAfterScan(): () => void {
  /** Of each scan whose files wait for their previews, its folders; none for a scan of everything. */
  let waiting: (readonly string[])[] = [];

  return combineDisposers([
    window.vexaAPI.onScanComplete(
      afterHydration(({ folderPaths }) => {
        const store = useFileStore.getState();
        // What could not be read is tried again.
        store.clearMetadataStatuses();
        const unread = collectMetadataBackfillTargets(store, folderPaths);
        if (unread.length === 0) return enqueueMissingPreviewsForFolders(folderPaths);
        console.log(`[post-scan] metadata needs refresh: ${unread.length}`);
        waiting.push(folderPaths);
        readMetadata(unread);
      }),
    ),
    window.vexaAPI.onBatchMetadataComplete(
      afterHydration(() => {
        if (waiting.length === 0) return;
        const isEverything = waiting.some((folders) => folders.length === 0);
        const folders = isEverything ? [] : [...new Set(waiting.flat())];
        waiting = [];
        enqueueMissingPreviewsForFolders(folders);
      }),
    ),
  ]);
}
