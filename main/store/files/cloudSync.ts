/*
 * Tracks what the cloud has yet to receive, by two flags on each row of files and a table of
 * deleted paths. A file is handed out while synced is 0; once that is 1, its thumbnail is handed
 * out separately as long as thumbSynced is 0. Reading changes nothing, so the same rows come back
 * until the caller marks or clears their paths.
 */
import type { CachedEntry, PersistedFileEntry } from '../../../common/library/mediaFile.ts';
import { statement } from '../connection.ts';
import { asList, IN_LIST } from './pathList.ts';

/** A listed file with what the cloud gets besides; null when nothing is known of it yet. */
export type FileToSync = PersistedFileEntry & Pick<CachedEntry, 'thumbPath' | 'metadata'>;

/**
 * The batch query and the count share this condition so that they agree. Files with synced = 0 are
 * left out because getUnsyncedFiles already returns their thumbPath.
 */
const thumbnailIsMissing = 'synced = 1 AND thumbSynced = 0 AND thumbPath IS NOT NULL';

/**
 * The left join keeps files without a cache row; their thumbPath and metadata are then null.
 */
const filesToSend = statement<[limit: number], FileToSync>(`
  SELECT files.*, thumbPath, metadata FROM files LEFT JOIN cache USING (filePath) WHERE synced = 0 LIMIT ?`);
const thumbnailsToSend = statement<[limit: number], FileToSync>(`
  SELECT files.*, thumbPath, metadata FROM files JOIN cache USING (filePath)
  WHERE ${thumbnailIsMissing} LIMIT ?`);
const countThumbnails = statement<[], { count: number }>(`
  SELECT count(*) AS count FROM files JOIN cache USING (filePath) WHERE ${thumbnailIsMissing}`);

const markSent = statement<[paths: string]>(`UPDATE files SET synced = 1 WHERE filePath ${IN_LIST}`);
/**
 * Leaves thumbSynced as it is, so a changed file is handed out again without its thumbnail being
 * requested anew.
 */
const markChanged = statement<[paths: string]>(`UPDATE files SET synced = 0 WHERE filePath ${IN_LIST}`);
const markThumbnailSent = statement<[paths: string]>(
  `UPDATE files SET thumbSynced = 1 WHERE filePath ${IN_LIST}`,
);
const markAllUnsent = statement<[]>('UPDATE files SET synced = 0, thumbSynced = 0');

/**
 * A path that is listed again is only hidden here; its row stays and counts once more if the file
 * is unlisted.
 */
const deletions = statement<[], { filePath: string }>(
  'SELECT filePath FROM deleted_file_infos WHERE filePath NOT IN (SELECT filePath FROM files)',
);
const clearAllDeletions = statement<[]>('DELETE FROM deleted_file_infos');
const clearDeletions = statement<[paths: string]>(`DELETE FROM deleted_file_infos WHERE filePath ${IN_LIST}`);

export function getUnsyncedFiles(limit: number): FileToSync[] {
  // SQLite rejects a LIMIT with a fraction, so 2.5 becomes 2.
  return filesToSend.all(Math.floor(limit));
}

export function markFilesSynced(filePaths: readonly string[]): void {
  markSent.run(asList(filePaths));
}

export function markFilesUnsynced(filePaths: readonly string[]): void {
  markChanged.run(asList(filePaths));
}

export function resetAllFilesSyncStatus(): void {
  markAllUnsent.run();
}

/** Files that the cloud knows, but not their thumbnail. */
export function getFilesNeedingThumbSync(limit: number): FileToSync[] {
  return thumbnailsToSend.all(Math.floor(limit));
}

export function countFilesNeedingThumbSync(): number {
  return countThumbnails.get()?.count ?? 0;
}

export function markFilesThumbSynced(filePaths: readonly string[]): void {
  markThumbnailSent.run(asList(filePaths));
}

/** Paths of files that left the library and that the cloud still has. One that is listed again is not among them. */
export function getPendingFileInfoDeletions(): string[] {
  return deletions.all().map(({ filePath }) => filePath);
}

export function clearFileInfoDeletions(filePaths: readonly string[]): void {
  clearDeletions.run(asList(filePaths));
}

export function clearAllFileInfoDeletions(): void {
  clearAllDeletions.run();
}
