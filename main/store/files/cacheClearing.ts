import { inTransaction, library, statement } from '../connection.ts';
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
// The thumbnail of an edit is upright whatever the file says, and reading the file again could not find that out.
const unindexOrientation = statement<[now: number, paths: string]>(`
  UPDATE file_index SET orientation = NULL, updatedAt = ?,
    preRotated = CASE WHEN filePath IN (SELECT filePath FROM edit_params) THEN preRotated END
  WHERE filePath ${IN_LIST}`);
const forgetMetadata = statement<[paths: string]>(
  `UPDATE cache SET metadata = NULL WHERE filePath ${IN_LIST}`,
);

/** The thumbnails' files stay; they are written over by the next ones. */
export function clearCachedThumbnailPaths(filePaths: readonly string[]): void {
  inTransaction(() => {
    const paths = asList(filePaths);
    forgetThumbnails.run(paths);
    unindexThumbnails.run(Date.now(), paths);
    clearOrientationHints(filePaths);
  });
}

export function clearOrientationHints(filePaths: readonly string[]): void {
  inTransaction(() => {
    const paths = asList(filePaths);
    forgetUpright.run(paths);
    unindexOrientation.run(Date.now(), paths);
  });
}

/** Has the files read again when their metadata is next asked for. */
export function clearCachedMetadata(filePaths: readonly string[]): void {
  inTransaction(() => {
    forgetMetadata.run(asList(filePaths));
    clearOrientationHints(filePaths);
  });
}

/**
 * Forgets what was read from the files and made from them, to start afresh. The listing and the marks and edits of
 * the files stay. With the cache rows go, by triggers, tags, corrected capture times and edit variants.
 */
export async function clearAllCache(): Promise<void> {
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
