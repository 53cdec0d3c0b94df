import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk } from 'es-toolkit';
import type { AnswerOf } from '../../bridge/contract/index.ts';
import { broadcastAll } from '../../bridge/main/index.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { withPhotoLock } from '../files/index.ts';
import { broadcastMarks, rootsRemoved } from '../folders/index.ts';
import { hideSidecars } from '../scan/index.ts';
import { getFileEntries, getTrashEntriesByIds } from '../store/index.ts';
import { readVolumes } from '../volumes/index.ts';
import type { Causes } from './attempt.ts';
import { moveJournaled } from './moveJournaled.ts';
import { recordRestored } from './records.ts';
import { prepareRestoreTargets } from './restoreTargets.ts';
import { followFolders, settleInterrupted } from './settle.ts';
import { type Shot, shotsInTrash } from './sidecars.ts';
import { cleanupEmptyUnits } from './trashFolder.ts';

/** Brings files back to their folders, with their times and all that was done with them. */
export function restoreFromTrash(entryIds: readonly number[]): Promise<AnswerOf<'trashRestore'>> {
  return withSettledTrash(async () => {
    const volumes = await readVolumes();
    await followFolders(getTrashEntriesByIds(entryIds));
    const shots = shotsInTrash(getTrashEntriesByIds(entryIds));
    const causes: Causes = new Set();
    const targets = await prepareRestoreTargets(shots.flat(), volumes, causes);
    const isFree = (entry: TrashEntry) => targets.get(entry) === 'free';
    const returning = shots
      .filter(([photo]) => isFree(photo))
      .map(([photo, ...hidden]): Shot<TrashEntry> => [photo, ...hidden.filter(isFree)]);
    const restored = new Set(await moveJournaled(returning, 'to its folder', causes, recordRestored));
    await cleanupEmptyUnits();
    const restoredPaths = new Set(Array.from(restored, ({ originalPath }) => originalPath));
    await broadcastRestoredFiles([...restoredPaths]);

    const failed = shots.map(([photo]) => photo).filter((photo) => !restored.has(photo));
    const reasons = failed.flatMap((entry) => {
      // Several files in the trash can have the same original path.
      const state = restoredPaths.has(entry.originalPath) ? 'taken' : targets.get(entry);
      return state && state !== 'free' ? [[entry.id, state]] : [];
    });
    return {
      success: failed.length === 0,
      restoredCount: shots.length - failed.length,
      failedEntries: failed.map(({ id }) => id),
      ...(reasons.length > 0 && { reasons: Object.fromEntries(reasons) }),
      ...(failed.length > 0 && causes.size > 0 && { causes: [...causes] }),
    };
  });
}

/**
 * Settles interrupted moves before `work` changes anything in the trash. When a disk is pulled or a folder renamed
 * while photos go to the trash, some can be left at both paths, with their marks in the trash. These get their marks
 * back.
 */
export function withSettledTrash<Result>(work: () => Promise<Result>): Promise<Result> {
  return withPhotoLock([], async () => {
    // A root that is just being removed would take along what was done with photos that come back to it.
    await rootsRemoved();
    await broadcastRestoredFiles(await settleInterrupted());
    return work();
  });
}

/** So many files are broadcast in one turn of the event loop. */
const BATCH_SIZE = 50;

/** Sends restored files to all windows, with their marks and edits. */
export async function broadcastRestoredFiles(filePaths: readonly string[]): Promise<void> {
  await hideSidecars(filePaths);
  for (const batch of chunk(filePaths, BATCH_SIZE)) {
    broadcastAll('onFilesFoundBatch', getFileEntries(batch));
    await nextTurn();
  }
  await broadcastMarks(filePaths);
}
