// Records in the cloud whose files are not in the library.
import { difference } from 'es-toolkit';
import { computeSyncKey, getPersistedFiles } from '../store/index.ts';
import {
  canSync,
  deleteFileInfos,
  deleteRating,
  deleteRatings,
  fetchAllFileInfoPaths,
  fetchAllRatings,
  recordNameOf,
} from './cloudKit.ts';
import { debugLog, succeeds } from './debugLog.ts';

/**
 * Compares whole paths: with /photos/a and /old in the cloud and only /photos/a in the library,
 * /old is deleted.
 */
export async function cleanupOrphanedFileInfos(): Promise<void> {
  if (!canSync()) return;
  await succeeds('Failed to clean up file infos:', async () => {
    const inCloud = await fetchAllFileInfoPaths();
    const orphans = difference(
      inCloud,
      getPersistedFiles().map(({ filePath }) => filePath),
    );
    if (orphans.length === 0) return;
    await deleteFileInfos(orphans);
    debugLog(`Deleted ${orphans.length} orphaned file infos`);
  });
}

export async function cleanupOrphanedRatings(): Promise<void> {
  if (!canSync()) return;
  await succeeds('Failed to clean up ratings:', async () => {
    const inCloud = await fetchAllRatings();
    // A file vouches for its sync key and for its bare name, so a record keyed just 'a' stays
    // while any listed file has that name.
    const ownKeys = new Set(
      getPersistedFiles().flatMap((file) => [computeSyncKey(file.filePath, file.folderPath), file.fileName]),
    );
    // Records are matched by key but deleted by record name, as the two can differ.
    const names = inCloud.filter(({ filePath }) => !ownKeys.has(filePath)).map(recordNameOf);
    if (names.length === 0) return;
    // When the joint deletion fails, each record gets its own attempt.
    if (!(await succeeds('Failed to delete ratings at once:', () => deleteRatings(names))))
      await deleteRatingsOneByOne(names);
    debugLog(`Deleted ${names.length} orphaned ratings`);
  });
}

/**
 * Each deletion is caught by itself, so one that fails doesn't keep the rest from being tried.
 */
export async function deleteRatingsOneByOne(keys: readonly string[]): Promise<void> {
  for (const key of keys) await succeeds('Failed to delete rating:', () => deleteRating(key));
}
