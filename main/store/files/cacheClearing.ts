import { inTransaction, library, statement } from '../connection.ts';
import { getCacheThumbRowsByFilePaths } from './cachedEntries.ts';
import { deleteAllEditedPreviews, deleteAllThumbnails } from './derivedFiles.ts';
import { asList, IN_LIST } from './pathList.ts';

const forgetThumbnails = statement<[paths: string]>(
  `UPDATE cache SET thumbPath = NULL WHERE filePath ${IN_LIST}`,
);
const unindexThumbnails = statement<[now: number, paths: string]>(`
  UPDATE file_index SET thumbPath = NULL, thumbReady = 0, preRotated = NULL, updatedAt = ?
  WHERE filePath ${IN_LIST}`);
const forgetUpright = statement<[paths: string]>(
  `UPDATE cache SET pixelsUpright = NULL WHERE filePath ${IN_LIST}`,
);
const unindexOrientation = statement<[now: number, paths: string]>(
  `UPDATE file_index SET orientation = NULL, updatedAt = ? WHERE filePath ${IN_LIST}`,
);
const markAsUnread = statement<[paths: string]>(
  `UPDATE file_index SET metadataReady = 0 WHERE filePath ${IN_LIST}`,
);
const forgetMetadata = statement<[paths: string]>(
  `UPDATE cache SET metadata = NULL WHERE filePath ${IN_LIST}`,
);
const outdatePrints = statement<[paths: string]>(`UPDATE prints SET readMtime = 0 WHERE filePath ${IN_LIST}`);
/** Makes stored metadata count as outdated, so that the files are read again when possible. */
const outdateMetadata = statement<[paths: string]>(`
  UPDATE cache SET metadata = json_set(metadata, '$.sourceMtimeMs', 0, '$.readerVersion', 0)
  WHERE json_valid(metadata) AND filePath ${IN_LIST}`);

/** The thumbnails that were cleared and not replaced yet, by photo. */
const clearedThumbnails = new Map<string, string>();

/**
 * Forgets thumbnails, but keeps their files, since windows show them until there are new ones. Whatever makes a new
 * thumbnail deletes the old file.
 */
export function clearCachedThumbnailPaths(filePaths: readonly string[]): void {
  for (const { filePath, thumbPath } of getCacheThumbRowsByFilePaths(filePaths))
    clearedThumbnails.set(filePath, thumbPath);
  inTransaction(() => {
    const paths = asList(filePaths);
    forgetThumbnails.run(paths);
    unindexThumbnails.run(Date.now(), paths);
    clearOrientationHints(filePaths);
  });
}

/** The file of a thumbnail that was cleared; answered once. */
export function takeClearedThumbnail(filePath: string): string | undefined {
  const thumbPath = clearedThumbnails.get(filePath);
  clearedThumbnails.delete(filePath);
  return thumbPath;
}

/** The cleared thumbnails, which windows may still show. */
export const getClearedThumbnails = (): ReadonlySet<string> => new Set(clearedThumbnails.values());

/** Whether a thumbnail's pixels are upright stays known: it is a fact of the thumbnail, not of the file. */
export function clearOrientationHints(filePaths: readonly string[]): void {
  inTransaction(() => {
    const paths = asList(filePaths);
    forgetUpright.run(paths);
    unindexOrientation.run(Date.now(), paths);
  });
}

/** Has the files read again when their metadata is next asked for, or after the next start. */
export function clearCachedMetadata(filePaths: readonly string[]): void {
  inTransaction(() => {
    const paths = asList(filePaths);
    forgetMetadata.run(paths);
    outdatePrints.run(paths);
    markAsUnread.run(paths);
    clearOrientationHints(filePaths);
  });
}

/** Keeps the records of files that can't be read now. After each scan, these are tried again until they were read. */
export function markMetadataAsOutdated(filePaths: readonly string[]): void {
  inTransaction(() => {
    const paths = asList(filePaths);
    outdateMetadata.run(paths);
    markAsUnread.run(paths);
  });
}

/**
 * Forgets what was read from the files and made from them, to start afresh. The listing, ratings, colour labels and
 * edits stay. Custom tags, stacks, corrected capture times and edit variants are deleted with the cache rows, by
 * triggers.
 */
export async function resetLibrary(): Promise<void> {
  inTransaction(() =>
    library().exec(`
      DELETE FROM cache;
      DELETE FROM clip_analysis;
      DELETE FROM tag_translations;
      DELETE FROM deleted_file_infos;
      DELETE FROM saved_filters;
      DELETE FROM saved_selections;
      DELETE FROM settings WHERE key IN ('fileLuts', 'fileLutTimestamps', 'globalLut', 'savedFilters',
        'aiClipPaths', 'zoneChangeToken', 'folderLabels')`),
  );
  await Promise.all([deleteAllThumbnails(), deleteAllEditedPreviews()]);
}
