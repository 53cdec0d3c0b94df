// Emptying the cloud, to fill it anew or for good. Neither may cost a rating on this machine.
import { compact, uniq } from 'es-toolkit';
import type { ICloudDeleteSummary } from '../../bridge/contract/icloud.ts';
import { messageOf } from '../../common/base/errors.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import {
  clearAllFileInfoDeletions,
  getPersistedFiles,
  markAllRatingsUnsynced,
  resetAllFilesSyncStatus,
} from '../store/index.ts';
import {
  BATCH_TIMEOUT_MS,
  cloudKitBridge,
  deleteFileInfos,
  deleteRatings,
  fetchAllFileInfoPaths,
  fetchAllRatings,
  holdSyncDuring,
  recordNameOf,
  reportCompleted,
  reportProgress,
} from './cloudKit.ts';
import { debugLog } from './debugLog.ts';
import { clearICloudDirectory, getICloudLutDir, getICloudScrubDir } from './driveFolders.ts';
import { deleteRatingsOneByOne } from './orphans.ts';
import { runPass, stopPeriodicSync } from './passes.ts';
import { pushUnsyncedFileInfos } from './pushFileInfos.ts';
import { pushPendingChanges } from './pushRatings.ts';

/**
 * Looked up at each use, so that a text follows the language current at that moment.
 */
const texts = () => getCurrentMainMessages().cloudKit;

/**
 * Only the purge is held. canSync is false while it runs, and the uploads start once the flag has
 * been taken back.
 */
export const purgeAndResync = () =>
  runPass('Purge & resync ERROR:', async () => {
    try {
      await holdSyncDuring(purge);
      reportProgress(texts().resendingLocalFiles({ count: getPersistedFiles().length }));
      resetAllFilesSyncStatus();
      await pushUnsyncedFileInfos();
      await pushPendingChanges();
      return true;
    } finally {
      reportProgress(null);
    }
  });

async function purge(): Promise<void> {
  // Comes before the first deletion, so that a failure halfway leaves no rating counted as sent
  // while its cloud record is gone.
  markAllRatingsUnsynced();
  reportProgress(texts().fetchingFileInfo);
  await deleteAllFileInfos();
  reportProgress(texts().deletingRatings({}));
  await deleteRatingsOneByOne((await fetchAllRatings()).map(({ filePath }) => filePath));
  // Reached only if the steps before it didn't throw, so a failed purge keeps the noted deletions.
  clearAllFileInfoDeletions();
}

const NOTHING_DELETED = {
  deletedFileInfoCount: 0,
  deletedRatingCount: 0,
  scrubEntriesDeleted: 0,
  lutEntriesDeleted: 0,
};

/**
 * Failures inside the try become a summary with ok false instead of a rejection, with all counts
 * at zero whatever was removed before the error. The helper is stopped in either case.
 */
export const deleteICloudData = () =>
  holdSyncDuring(async (): Promise<ICloudDeleteSummary> => {
    stopPeriodicSync();
    try {
      // Clears the progress text before success or failure is passed on. Completion is reported
      // only after success, and before the Drive folders are cleared.
      const records = await deleteAllRecords().finally(() => reportProgress(null));
      reportCompleted();
      const scrubEntriesDeleted = await clearICloudDirectory(getICloudScrubDir());
      const lutEntriesDeleted = await clearICloudDirectory(getICloudLutDir());
      return { ok: true, ...records, scrubEntriesDeleted, lutEntriesDeleted };
    } catch (error) {
      debugLog(`Deleting all data failed: ${messageOf(error)}`);
      return { ok: false, ...NOTHING_DELETED, error: messageOf(error) };
    } finally {
      cloudKitBridge.stop();
    }
  });

async function deleteAllRecords() {
  if (!cloudKitBridge.start()) throw new Error(texts().bridgeUnavailable);
  // A rating that counts as sent and is missing in the cloud would be taken for deleted by any later merge.
  markAllRatingsUnsynced();
  reportProgress(texts().checkingData);
  const deletedFileInfoCount = await deleteAllFileInfos();
  // The record name wins over the file path. Names r1, r1 and an empty one leave just r1, so the
  // count returned is 1.
  const names = uniq(compact((await fetchAllRatings()).map(recordNameOf)));
  if (names.length > 0) {
    reportProgress(texts().deletingRatings({ count: names.length }));
    await deleteRatings(names, BATCH_TIMEOUT_MS);
  }
  clearAllFileInfoDeletions();
  return { deletedFileInfoCount, deletedRatingCount: names.length };
}

/** Answers how many there were. */
async function deleteAllFileInfos(): Promise<number> {
  // With no records, no delete command is sent and the answer is 0.
  const filePaths = await fetchAllFileInfoPaths();
  if (filePaths.length > 0) {
    reportProgress(texts().deletingFileInfo({ count: filePaths.length }));
    await deleteFileInfos(filePaths);
  }
  return filePaths.length;
}
