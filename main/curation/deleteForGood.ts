import { lstat, rm, unlink } from 'node:fs/promises';
import type { AnswerOf, SentBy } from '../../bridge/contract/index.ts';
import { broadcastAll } from '../../bridge/main/index.ts';
import { lotsOf } from '../../common/base/lotsOf.ts';
import { someAtATime } from '../../common/base/someAtATime.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { tellOfMarks, watchFileLuts } from '../folders/index.ts';
import {
  deleteDerivedFiles,
  getAllTrashEntries,
  getFileEntries,
  getTrashEntriesByIds,
  getTrashEntriesByUnit,
  readJsonSetting,
  type SourceOfDerivedFiles,
  setSetting,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { inTurn } from './inTurn.ts';
import { filesWithinReach } from './oldPlace.ts';
import { forgetDeleted, forgetTrashed } from './records.ts';
import { cleanupEmptyUnits, isInTrash } from './trashFolder.ts';

/** So many files are deleted, and then forgotten, at a time. */
const LOT = 50;

/** The files of the library that are just being deleted, so that the next start can forget them when this one is cut off. */
const NOTE = 'deletionUnderWay';

/** Deletes files from the trash: all, those of a unit, or some. */
export function permanentDelete(...scope: SentBy<'trashPermanentDelete'>): Promise<void> {
  return inTurn(() => deleteFromTrash(entriesIn(scope)));
}

export function purgeTrashUnits(unitIds: readonly string[]): Promise<void> {
  return inTurn(() => deleteFromTrash(unitIds.flatMap(getTrashEntriesByUnit)));
}

/** A scope without its unit or its list stands for nothing. */
function entriesIn([scope, given]: SentBy<'trashPermanentDelete'>): TrashEntry[] {
  if (scope === 'all') return getAllTrashEntries();
  if (scope === 'unit' && typeof given === 'string') return getTrashEntriesByUnit(given);
  return scope === 'displayed' && Array.isArray(given) ? getTrashEntriesByIds(given) : [];
}

/** An entry stays as long as its file does. */
async function deleteFromTrash(entries: readonly TrashEntry[]): Promise<void> {
  for (const lot of lotsOf(entries, LOT)) {
    const deleted = await deleteEach(lot, async ({ trashPath }) => {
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
  return inTurn(async () => {
    const deletedPaths = new Set<string>();
    for (const lot of lotsOf([...(await filesWithinReach(filePaths))], LOT)) {
      setSetting(NOTE, JSON.stringify(lot));
      const deleted = await deleteEach(getFileEntries(lot), async ({ filePath, fileSize, mtime }) => {
        const found = await lstat(filePath);
        if (!found.isFile() || !sameSourceVersion(found, fileSize, mtime))
          throw new Error('It is another file than the library shows');
        await unlink(filePath);
      });
      await forget(() => forgetDeleted(deleted));
      for (const { filePath } of deleted) deletedPaths.add(filePath);
    }
    setSetting(NOTE, '');
    if (deletedPaths.size > 0) broadcastAll('onFilesRemovedBatch', [...deletedPaths]);
    await tellOfMarks([...deletedPaths]);
    return {
      deletedCount: deletedPaths.size,
      failedPaths: filePaths.filter((filePath) => !deletedPaths.has(filePath)),
    };
  });
}

/** Forgets what the last run has deleted, but could not forget any more: it would fall to the next files of those names. */
export async function finishDeletion(): Promise<void> {
  const noted = readJsonSetting(NOTE);
  if (!Array.isArray(noted)) return;
  const candidates = [...(await filesWithinReach(noted.filter((each) => typeof each === 'string')))];
  const areThere = await Promise.all(candidates.map((filePath) => pathExists(filePath)));
  const gone = candidates.filter((_, place) => areThere[place] === false);
  if (gone.length > 0) await forget(() => forgetDeleted(getFileEntries(gone)));
  setSetting(NOTE, '');
}

/** Has the windows forget the LUTs at once: they would store them anew with the next one that is assigned. */
async function forget(files: () => SourceOfDerivedFiles[]): Promise<void> {
  const tellOfFileLuts = watchFileLuts();
  const sources = files();
  tellOfFileLuts();
  await deleteDerivedFiles(sources);
}

/** Answers those that could be deleted. */
async function deleteEach<File>(
  files: readonly File[],
  remove: (file: File) => Promise<void>,
): Promise<File[]> {
  const deleted: File[] = [];
  await someAtATime(8, files, async (file) => {
    try {
      await remove(file);
      deleted.push(file);
    } catch (error) {
      console.error('[trash] Failed to delete', file, error);
    }
  });
  return deleted;
}
