import { partition, uniq } from 'es-toolkit';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { afterHydration, type FileStore, useFileStore } from '../../state/index.ts';
import {
  collectMetadataBackfillTargets,
  isBeingRead,
  needsMetadataRefresh,
  requestMetadata,
} from './missingMetadata.ts';
import { enqueueMissingPreviewsForFolders } from './missingPreviews.ts';

/**
 * Asks for what scanned files lack: first their metadata, and once that is read their thumbnails and scrub strips, so
 * that the two don't slow each other down. Returns its cleanup.
 */
export function backfillAfterScan(): () => void {
  /** Of each scan whose files wait for their previews, its folders (none for everything) and the files to be read. */
  let waiting: { folders: readonly string[]; unread: readonly string[] }[] = [];

  return combineDisposers([
    window.vexaAPI.onScanComplete(
      afterHydration(({ folderPaths }) => {
        const store = useFileStore.getState();
        forgetSettledStatuses(store);
        const unread = collectMetadataBackfillTargets(store, folderPaths);
        if (unread.length === 0) return enqueueMissingPreviewsForFolders(folderPaths);
        console.log(`[post-scan] metadata needs refresh: ${unread.length}`);
        waiting.push({ folders: folderPaths, unread });
        requestMetadata(unread);
      }),
    ),
    window.vexaAPI.onBatchMetadataComplete(
      afterHydration(() => {
        // The end may be that of another batch, or of one that left its files to another.
        const [unfinished, finished] = partition(waiting, ({ unread }) => unread.some(isBeingRead));
        waiting = unfinished;
        if (finished.length === 0) return;
        const isEverything = finished.some(({ folders }) => folders.length === 0);
        enqueueMissingPreviewsForFolders(
          isEverything ? [] : uniq(finished.flatMap(({ folders }) => folders)),
        );
      }),
    ),
  ]);
}

/** What could not be read is tried again. Files that are still awaited keep their mark. */
function forgetSettledStatuses({
  metadataStatusMap,
  fileMetadataMap,
  clearMetadataStatuses,
}: FileStore): void {
  const settled = [...metadataStatusMap].filter(
    ([filePath, status]) => status !== 'pending' || !needsMetadataRefresh(fileMetadataMap.get(filePath)),
  );
  clearMetadataStatuses(settled.map(([filePath]) => filePath));
}
