/*
 * Sends ratings to the cloud, either those the store holds as unsynced or a single new one. Both
 * ways go through pushRating, where a rating of 0 deletes the cloud's record.
 */
import { computeSyncKey, getUnsyncedRatings, markRatingSynced } from '../store/index.ts';
import { canSync, cloudKitBridge, deleteRating, reportCompleted } from './cloudKit.ts';
import { debugLog, succeeds } from './debugLog.ts';

/** A rating that fails stays pending, and the others go on. */
export async function pushPendingChanges(): Promise<void> {
  const rows = canSync() ? getUnsyncedRatings() : [];
  if (rows.length === 0) return;
  const saves = rows.filter(({ rating }) => rating > 0).length;
  debugLog(`Pushing ratings: ${saves} saves, ${rows.length - saves} deletes`);
  for (const { filePath, rating, updatedAt } of rows) {
    // Asked again for each row, since the sync may become impossible during a send; the remaining
    // rows stay unsynced.
    if (!canSync()) return;
    await succeeds('Failed to push rating:', () => pushRating(filePath, rating, updatedAt));
  }
}

/** Sends a rating that was just given, without holding up the caller. */
export function syncSingleRating(filePath: string, rating: number): void {
  if (!canSync()) return;
  void succeeds('Single rating push failed:', async () => {
    await pushRating(filePath, rating, Date.now());
    reportCompleted();
  });
}

async function pushRating(filePath: string, rating: number, updatedAt: number): Promise<void> {
  const ratingKey = computeSyncKey(filePath);
  if (rating === 0) await deleteRating(filePath, ratingKey);
  else await cloudKitBridge.send('saveRating', { filePath, rating, updatedAt, ratingKey });
  // Reached only if the command didn't throw, so a failed rating keeps its unsynced mark and
  // pushPendingChanges picks it up.
  markRatingSynced(filePath, rating);
}
