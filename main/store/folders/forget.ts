// Each function here deletes what users have made, and says what must be certain before it is called.

import { belongsTo } from '../../../common/base/paths.ts';
import type { ManagedFolder } from '../../../common/library/folders.ts';
import { inTransaction, library, statement } from '../connection.ts';
import { deleteAllThumbnails, type SourceOfDerivedFiles } from '../files/derivedFiles.ts';
import { queueCloudDeletions } from '../files/forgottenFiles.ts';
import { asList, IN_LIST } from '../files/pathList.ts';
import { deleteEditVariant } from '../marks/editVariants.ts';
import { type Copies, findCopiesOfRoot, handToCopies } from './copies.ts';
import { getFileLuts, removeFileLutEntries } from './fileLuts.ts';
import { noteFormerRoot } from './formerRoots.ts';
import { getManagedFoldersByPrefix } from './managedFolders.ts';
import { withoutTriggers } from './move.ts';
import { removePathsFromMap } from './pathMaps.ts';
import { isGoneFromRoot, withoutTrailingSeparator } from './paths.ts';
import { getPersistedFolders } from './roots.ts';

interface RemovedRoot {
  files: SourceOfDerivedFiles[];
  managedFolders: ManagedFolder[];
  copies: Copies;
}

/**
 * Removes a root folder from the library with everything stored for its files: only when the user asks for it. A root
 * inside it stays as it is. `withGone` also removes what was kept in case that files come back. Copies elsewhere in the
 * library get what the user has done with their originals. Answers what was derived from the files, the folders with a
 * marker, and those copies.
 */
export function removePersistedFolder(folderPath: string, { withGone = false } = {}) {
  return inTransaction((): RemovedRoot => {
    const copies = findCopiesOfRoot(folderPath, { withGone });
    handToCopies(copies.keys(), copies, false);
    const isOfRoot = belongsTo(
      folderPath,
      getPersistedFolders().map((root) => root.folderPath),
    );
    const from = withoutTrailingSeparator(folderPath);
    const files = derivedFromRoot.all(folderPath);
    if (withGone) {
      files.push(...derivedFromGone.all({ from }));
      for (const step of deleteGone) step.run({ from });
    }
    const managedFolders = getManagedFoldersByPrefix(folderPath).filter((folder) =>
      isOfRoot(folder.folderPath),
    );
    for (const { variantId } of variantsOfRoot.all(folderPath)) deleteEditVariant(variantId);
    withoutTriggers('delete', () => {
      for (const step of deleteFilesOfRoot) step.run(folderPath);
    });
    for (const { folderId } of managedFolders) deleteMarker.run(folderId);
    deleteRoot.run(folderPath);
    noteFormerRoot(folderPath);

    const withLut = withGone ? Object.keys(getFileLuts()).filter(isOfRoot) : [];
    removeFileLutEntries(new Set([...files.map(({ filePath }) => filePath), ...withLut]));
    removePathsFromMap('folderLabels', new Set([folderPath]));
    return { files, managedFolders, copies };
  });
}

/**
 * Forgets files that are gone for good. `areGone` proves that their disk is there and every one of them missing from
 * it. It is asked inside the transaction, right before the deletion: without that proof nothing goes, and the answer is
 * null. Colour labels and critiques stay, and ratings become a zero that the cloud is still to hear of. Files that have
 * left the listing already are left alone. `copies` take over what the user has done with their originals. Answers the
 * files that were forgotten, with what is needed to delete their thumbnails and previews.
 */
export function purgeOrphanedFiles(
  filePaths: readonly string[],
  areGone: () => boolean,
  copies: Copies = new Map(),
): SourceOfDerivedFiles[] | null {
  return inTransaction(() => {
    if (!areGone()) return null;
    handToCopies(filePaths, copies);
    const files = derivedFrom.all(asList(filePaths));
    const paths = asList(files.map(({ filePath }) => filePath));
    queueCloudDeletions.run(paths);
    takeBackRatings.run(Date.now(), paths);
    for (const step of deleteFiles) step.run(paths);
    return files;
  });
}

/** Forgets all folders and files: only when the user asks for it. Colour labels, edits and critiques stay. */
export async function clearPersistedState(): Promise<void> {
  inTransaction(() => {
    for (const { folderPath } of getPersistedFolders()) noteFormerRoot(folderPath);
    library().exec(`
      DELETE FROM folders;
      DELETE FROM managed_folders;
      DELETE FROM files;
      DELETE FROM cache;
      DELETE FROM ratings;
      DELETE FROM custom_tag_assignments;
      DELETE FROM clip_analysis;
      DELETE FROM gpx_assignments;
      DELETE FROM file_time_override;
      DELETE FROM shared_marks;
      DELETE FROM deleted_file_infos;
      DELETE FROM tag_translations;
      DELETE FROM saved_filters;
      DELETE FROM saved_selections;
      DELETE FROM settings WHERE key IN ('fileLuts', 'fileLutTimestamps', 'globalLut', 'savedFilters',
        'aiClipPaths', 'zoneChangeToken');`);
  });
  await deleteAllThumbnails();
}

const derived = 'SELECT filePath, cache.hash, thumbPath FROM files LEFT JOIN cache USING (filePath)';
const derivedFromRoot = statement<[root: string], SourceOfDerivedFiles>(`${derived} WHERE folderPath = ?`);
const derivedFrom = statement<[paths: string], SourceOfDerivedFiles>(`${derived} WHERE filePath ${IN_LIST}`);

const recordsOfFiles = [
  'ratings',
  'color_labels',
  'custom_tag_assignments',
  'deleted_file_infos',
  'cache',
  'clip_analysis',
  'photo_review',
  'gpx_assignments',
  'file_time_override',
  'edit_params',
  'shared_marks',
  // Triggers would delete these with a file's cache row, but a file that was never read has none.
  'file_index',
  'media_stack_items',
];
const deleteFilesOfRoot = [...recordsOfFiles, 'files'].map((table) =>
  statement<[root: string]>(
    `DELETE FROM ${table} WHERE filePath IN (SELECT filePath FROM files WHERE folderPath = ?)`,
  ),
);
const variantsOfRoot = statement<[root: string], { variantId: string }>(`
  SELECT variantId FROM edit_variants JOIN files ON filePath = originalFilePath WHERE folderPath = ?`);
const derivedFromGone = statement<[{ from: string }], SourceOfDerivedFiles>(
  `SELECT filePath, hash, thumbPath FROM cache WHERE ${isGoneFromRoot}`,
);
// The list of deleted files stays until the cloud has heard of them.
const deleteGone = recordsOfFiles
  .filter((table) => table !== 'deleted_file_infos')
  .map((table) => statement<[{ from: string }]>(`DELETE FROM ${table} WHERE ${isGoneFromRoot}`));
const deleteRoot = statement<[folderPath: string]>('DELETE FROM folders WHERE folderPath = ?');
const deleteMarker = statement<[folderId: string]>('DELETE FROM managed_folders WHERE folderId = ?');

const takeBackRatings = statement<[now: number, paths: string]>(
  `UPDATE ratings SET rating = 0, updatedAt = ?, synced = 0 WHERE filePath ${IN_LIST}`,
);
const deleteFiles = [
  'files',
  'cache',
  'clip_analysis',
  'custom_tag_assignments',
  'gpx_assignments',
  'edit_params',
  'file_time_override',
  'shared_marks',
].map((table) => statement<[paths: string]>(`DELETE FROM ${table} WHERE filePath ${IN_LIST}`));
