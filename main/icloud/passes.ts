// The passes of the sync. None rejects, and none does anything while the helper is not there for it.
import { broadcastAll } from '../../bridge/main/index.ts';
import { resetAllFilesSyncStatus } from '../store/index.ts';
import { canSync, reportCompleted } from './cloudKit.ts';
import { debugLog, succeeds } from './debugLog.ts';
import { mergeFileLutsFromICloud } from './lutMap.ts';
import { fetchAndMergeRatings } from './mergeRatings.ts';
import { oneAtATime } from './oneAtATime.ts';
import { cleanupOrphanedFileInfos, cleanupOrphanedRatings } from './orphans.ts';
import { pushDeletedFileInfos, pushFilesNeedingThumbSync, pushUnsyncedFileInfos } from './pushFileInfos.ts';
import { pushPendingChanges } from './pushRatings.ts';

const PERIODIC_SYNC_INTERVAL_MS = 30_000;

/** `steps` answers whether the windows have to load the ratings again. */
export async function runPass(failureText: string, steps: () => Promise<boolean>): Promise<void> {
  if (!canSync()) return;
  await succeeds(failureText, async () => {
    if (await steps()) broadcastAll('onRatingsSyncedFromCloud');
    reportCompleted();
  });
}

/** Sends what has changed in the library. */
export const pushPendingSync = oneAtATime('pushPendingSync', () =>
  runPass('Pending sync failed:', async () => {
    const hasMerged = await fetchAndMergeRatings();
    await pushUnsyncedFileInfos();
    await pushFilesNeedingThumbSync();
    await pushDeletedFileInfos();
    await pushPendingChanges();
    return hasMerged;
  }),
);

/** Sends the whole library, and deletes what else the cloud has. */
export const performFullSync = () =>
  runPass('Full sync failed:', async () => {
    await fetchAndMergeRatings();
    await pushPendingChanges();
    resetAllFilesSyncStatus();
    await pushUnsyncedFileInfos();
    await pushDeletedFileInfos();
    await cleanupOrphanedFileInfos();
    await cleanupOrphanedRatings();
    return true;
  });

const performPeriodicSync = () =>
  runPass('Periodic sync failed:', async () => {
    const hasMergedRatings = await fetchAndMergeRatings();
    await pushPendingChanges();
    const hasMergedLuts = await mergeFileLutsFromICloud();
    if (hasMergedLuts) broadcastAll('onFileLutsSyncedFromCloud');
    return hasMergedRatings || hasMergedLuts;
  });

let timer: NodeJS.Timeout | null = null;
let syncWasActive = false;
/** Scans overlap: the first pauses the sync, the last resumes it. */
let runningScans = 0;

/** While the sync is dormant nothing begins this; a scan only resumes what it has paused. */
export function startPeriodicSync(): void {
  stopPeriodicSync();
  timer = setInterval(performPeriodicSync, PERIODIC_SYNC_INTERVAL_MS);
  debugLog('Periodic sync started (30s interval)');
}

export function stopPeriodicSync(): void {
  syncWasActive = false;
  if (!timer) return;
  clearInterval(timer);
  timer = null;
  debugLog('Periodic sync stopped');
}

export function pauseSyncDuringScan(): void {
  runningScans++;
  if (!timer) return;
  stopPeriodicSync();
  syncWasActive = true;
  debugLog('Sync paused for scan');
}

export function resumeSyncAfterScan(): void {
  if (--runningScans > 0 || !syncWasActive) return;
  startPeriodicSync();
  debugLog('Sync resumed after scan');
}
