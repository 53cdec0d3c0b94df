/*
 * Sends file infos and their deletions, with the marks in the store serving as the queue. Batches
 * of up to 1000 files are read one after another, and a batch has to change its marks before the
 * next read, or the same files would come again. The loops end when nothing is left, when a send
 * fails or when canSync() turns false.
 */
import {
  clearFileInfoDeletions,
  countFilesNeedingThumbSync,
  type FileToSync,
  getFilesNeedingThumbSync,
  getPendingFileInfoDeletions,
  getUnsyncedFiles,
  markFilesSynced,
  markFilesThumbSynced,
  markFilesUnsynced,
} from '../store/index.ts';
import { BATCH_TIMEOUT_MS, canSync, cloudKitBridge, deleteFileInfos } from './cloudKit.ts';
import { debugLog, succeeds } from './debugLog.ts';
import { buildFileInfoItem } from './fileInfoItem.ts';
import { oneAtATime } from './oneAtATime.ts';

const PUSH_BATCH_SIZE = 1000;

const pathsOf = (files: readonly FileToSync[]) => files.map(({ filePath }) => filePath);

export const pushUnsyncedFileInfos = oneAtATime('pushUnsyncedFileInfos', async () => {
  let total = 0;
  for (const batch of batchesOf(getUnsyncedFiles)) {
    // Before it is sent, so that a file that changes meanwhile is marked again.
    markFilesSynced(pathsOf(batch));
    if (!(await saveFileInfos(batch))) {
      // Puts the failed batch back into the queue. Going on instead of leaving the loop would read
      // the same files again and again.
      markFilesUnsynced(pathsOf(batch));
      break;
    }
    total += batch.length;
  }
  debugLog(total > 0 ? `Pushed ${total} file infos` : 'No file infos pushed');
});

/** Sends those files again that had no thumbnail when they were sent. */
export const pushFilesNeedingThumbSync = oneAtATime('pushFilesNeedingThumbSync', async () => {
  const count = countFilesNeedingThumbSync();
  let sent = 0;
  for (const batch of batchesOf(getFilesNeedingThumbSync)) {
    // Nothing to take back here: the thumbnail marks are set only after a successful send.
    if (!(await saveFileInfos(batch))) return;
    sent += batch.length;
    debugLog(`Pushed thumbnails: ${sent} / ${count}`);
  }
});

export async function pushDeletedFileInfos(): Promise<void> {
  const filePaths = canSync() ? getPendingFileInfoDeletions() : [];
  if (filePaths.length === 0) return;
  // Deletions are forgotten only once the cloud has carried them out; until then they stay pending
  // for the next pass.
  if (await succeeds('Failed to delete file infos:', () => deleteFileInfos(filePaths)))
    clearFileInfoDeletions(filePaths);
}

/** Each batch is read when the one before is done with. */
function* batchesOf(read: (limit: number) => FileToSync[]): Generator<FileToSync[]> {
  while (canSync()) {
    const batch = read(PUSH_BATCH_SIZE);
    if (batch.length === 0) return;
    yield batch;
  }
}

function saveFileInfos(batch: readonly FileToSync[]): Promise<boolean> {
  return succeeds('Failed to push file infos:', async () => {
    await cloudKitBridge.send(
      'batchSaveFileInfos',
      { items: batch.map(buildFileInfoItem) },
      BATCH_TIMEOUT_MS,
    );
    // Files without a thumbnail stay unmarked, so that pushFilesNeedingThumbSync can send them
    // later.
    markFilesThumbSynced(pathsOf(batch.filter(({ thumbPath }) => thumbPath !== null)));
  });
}
