import { lstat, rm } from 'node:fs/promises';
import path from 'node:path';
import { chunk } from 'es-toolkit';
import type { AnswerOf, SentBy } from '../../bridge/contract/index.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { deleteVersion, withPhotoLock } from '../files/index.ts';
import { broadcastMarks, broadcastRemovedFiles, watchFileLuts } from '../folders/index.ts';
import {
  deleteDerivedFiles,
  flushLibrary,
  getAllTrashEntries,
  getFileEntries,
  getTrashEntriesByIds,
  getTrashEntriesByUnit,
  readJsonSetting,
  type SourceOfDerivedFiles,
  setSetting,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { filesOnOwnDisks, reachableFiles, recognizeFoldersOf } from './reachableFiles.ts';
import { forgetDeleted, forgetTrashed, type SeenFile } from './records.ts';
import { withSettledTrash } from './restoreFromTrash.ts';
import { readJournal } from './settle.ts';
import { findHidden, followersInTrash, showLeft } from './sidecars.ts';
import { cleanupEmptyUnits, getTrashDir, isInTrash } from './trashFolder.ts';

/** So many files are deleted, and then forgotten, at a time. */
const BATCH_SIZE = 50;

/** The files of the library that are just being deleted, so that the next start can forget them when this one is cut off. */
const JOURNAL_KEY = 'deletionUnderWay';

/** Deletes files from the trash: all, those of a unit, or some. */
export function permanentDelete(...scope: SentBy<'trashPermanentDelete'>): Promise<void> {
  return withSettledTrash(() => {
    const entries = entriesIn(scope);
    return deleteFromTrash([...entries, ...followersInTrash(entries)]);
  });
}

export function purgeTrashUnits(unitIds: readonly string[]): Promise<void> {
  return withSettledTrash(() => deleteFromTrash(unitIds.flatMap(getTrashEntriesByUnit)));
}

/** Empty when the scope's unit id or list of ids is missing. */
function entriesIn([scope, given]: SentBy<'trashPermanentDelete'>): TrashEntry[] {
  if (scope === 'all') return getAllTrashEntries();
  if (scope === 'unit' && typeof given === 'string') return getTrashEntriesByUnit(given);
  return scope === 'displayed' && Array.isArray(given) ? getTrashEntriesByIds(given) : [];
}

/** An entry stays as long as its file does. */
async function deleteFromTrash(entries: readonly TrashEntry[]): Promise<void> {
  for (const batch of chunk(entries, BATCH_SIZE)) {
    const deleted = await deleteEach(batch, async ({ trashPath }) => {
      if (isInTrash(trashPath)) await rm(trashPath, { force: true });
      else if ((await pathExists(trashPath)) !== false) throw new Error('It does not lie in the trash');
    });
    await forget(() => forgetTrashed(deleted));
  }
  await cleanupEmptyUnits();
}

/** Deletes files of the library without a stay in the trash: only those that are still as the user has seen them. */
export function directDelete(given: readonly string[]): Promise<AnswerOf<'trashDirectDelete'>> {
  const filePaths = [...new Set(given)];
  // The files that the user has chosen, as they are listed at this moment. Before it is their turn, another photo may
  // return from the trash to one of the paths.
  const chosen = getFileEntries(filePaths);
  return withPhotoLock(filePaths, async () => {
    const reached = await reachableFiles(filePaths);
    const hidden = await findHidden(reached);
    // A photo whose folder was renamed, and then renamed back, can still be listed under the other name. It is not
    // deleted here, since its card would stay.
    const listed = new Set(getFileEntries([...reached]).map(({ filePath }) => filePath));
    const deletedPaths = await deleteFromFolders(chosen.filter(({ filePath }) => listed.has(filePath)));
    const gone = await deleteFromFolders(
      hidden.filter(({ belongsToRaw, rawPath }) => belongsToRaw && deletedPaths.has(rawPath)),
    );
    for (const filePath of deletedPaths) gone.add(filePath);
    broadcastRemovedFiles([...gone]);
    await showLeft(hidden, gone);
    await broadcastMarks([...deletedPaths]);
    return {
      deletedCount: deletedPaths.size,
      failedPaths: filePaths.filter((filePath) => !deletedPaths.has(filePath)),
    };
  });
}

/** Answers the paths of those that could be deleted. */
async function deleteFromFolders(files: readonly SeenFile[]): Promise<Set<string>> {
  const deletedPaths = new Set<string>();
  for (const batch of chunk(files, BATCH_SIZE)) {
    setSetting(JOURNAL_KEY, JSON.stringify(batch.map(({ filePath }) => filePath)));
    await flushLibrary();
    const deleted = await deleteEach(batch, ({ filePath, fileSize, mtime }) =>
      deleteVersion(filePath, { size: fileSize, mtimeMs: mtime }),
    );
    await forget(() => forgetDeleted(deleted));
    for (const { filePath } of deleted) deletedPaths.add(filePath);
  }
  setSetting(JOURNAL_KEY, '');
  return deletedPaths;
}

/** Removes the records of files that an interrupted run had deleted, lest new files of the same names inherit them. */
export async function finishDeletion(): Promise<void> {
  const noted = readJsonSetting(JOURNAL_KEY);
  if (!Array.isArray(noted)) return;
  const reached = await filesOnOwnDisks(noted.filter((each) => typeof each === 'string'));
  await recognizeFoldersOf(reached);
  const candidates = getFileEntries([...reached]);
  const areGone = await Promise.all(candidates.map(isGone));
  const gone = candidates.filter((_, index) => areGone[index]);
  if (gone.length > 0) await forget(() => forgetDeleted(gone));
  // A window may have loaded the library meanwhile.
  broadcastRemovedFiles(gone.map(({ filePath }) => filePath));
  setSetting(JOURNAL_KEY, '');
}

/** Forgets photos that are listed in the trash but were deleted from it, by a run that was cut off or by hand. */
export async function forgetMissing(): Promise<void> {
  const underWay = new Set(readJournal().map(({ trashPath }) => trashPath));
  const missing: TrashEntry[] = [];
  await forEachConcurrent(8, getAllTrashEntries(), async (entry) => {
    const { trashPath } = entry;
    if (underWay.has(trashPath) || (await pathExists(trashPath)) !== false) return;
    // The whole trash may be on a disk that is away, so a photo is missing only if the trash is there. Its unit's
    // folder tells nothing, since that goes with the last photo in it.
    if (await pathExists(isInTrash(trashPath) ? getTrashDir() : path.dirname(trashPath))) missing.push(entry);
  });
  if (missing.length > 0) await forget(() => forgetTrashed(missing));
  await cleanupEmptyUnits();
}

/**
 * Whether a file that was to be deleted is gone. Another version at its path counts as the next photo of that name. If
 * it is the same photo, saved anew, its records may go as well: the user wanted it deleted.
 */
async function isGone({ filePath, fileSize, mtime }: FileEntry): Promise<boolean> {
  const isTaken = await pathExists(filePath);
  if (!isTaken) return isTaken === false;
  const found = await lstat(filePath).catch(() => null);
  return found !== null && !sameSourceVersion(found, fileSize, mtime);
}

/**
 * Forgets files, and deletes what was made from them. The windows must forget the files' LUTs at once: they would store
 * them anew with the next LUT that is assigned.
 */
async function forget(files: () => SourceOfDerivedFiles[]): Promise<void> {
  const broadcastLutChanges = watchFileLuts();
  const sources = files();
  broadcastLutChanges();
  await deleteDerivedFiles(sources);
}

/** Answers those that could be deleted. */
async function deleteEach<File>(
  files: readonly File[],
  remove: (file: File) => Promise<void>,
): Promise<File[]> {
  const deleted: File[] = [];
  await forEachConcurrent(8, files, async (file) => {
    try {
      await remove(file);
      deleted.push(file);
    } catch (error) {
      console.error('[trash] Failed to delete', file, error);
    }
  });
  return deleted;
}
