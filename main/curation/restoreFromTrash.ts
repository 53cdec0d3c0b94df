import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk } from 'es-toolkit';
import type { AnswerOf } from '../../bridge/contract/index.ts';
import { broadcastAll } from '../../bridge/main/index.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { withPhotoLock } from '../files/index.ts';
import { broadcastMarks } from '../folders/index.ts';
import { getFileEntries, getTrashEntriesByIds } from '../store/index.ts';
import { readVolumes } from '../volumes/index.ts';
import type { Causes } from './attempt.ts';
import { moveJournaled } from './moveJournaled.ts';
import { recordRestored } from './records.ts';
import { prepareRestoreTargets } from './restoreTargets.ts';
import { followFolders, settleInterrupted } from './settle.ts';
import { sidecarsInTrash } from './sidecars.ts';
import { cleanupEmptyUnits } from './trashFolder.ts';

/** Brings files back to their folders, with their times and all that was done with them. */
export function restoreFromTrash(entryIds: readonly number[]): Promise<AnswerOf<'trashRestore'>> {
  return withSettledTrash(async () => {
    const volumes = await readVolumes();
    await followFolders(getTrashEntriesByIds(entryIds));
    const entries = getTrashEntriesByIds(entryIds);
    const sidecars = sidecarsInTrash(entries);
    const causes: Causes = new Set();
    const targets = await prepareRestoreTargets([...entries, ...sidecars.keys()], volumes, causes);
    const isFree = (entry: TrashEntry) => targets.get(entry) === 'free';
    const restored = await moveJournaled(entries.filter(isFree), 'to its folder', causes, recordRestored);
    const following = [...sidecars.keys()].filter((entry) => {
      const owner = sidecars.get(entry);
      return isFree(entry) && owner && restored.includes(owner);
    });
    await moveJournaled(following, 'to its folder', causes, (batch) =>
      recordRestored(batch, { isShown: false }),
    );
    await cleanupEmptyUnits();
    const restoredPaths = new Set(restored.map(({ originalPath }) => originalPath));
    await broadcastRestoredFiles([...restoredPaths]);

    const arrived = new Set(restored);
    const failed = entries.filter((entry) => !arrived.has(entry));
    const reasons = failed.flatMap((entry) => {
      // Several files in the trash can have the same original path.
      const state = restoredPaths.has(entry.originalPath) ? 'taken' : targets.get(entry);
      return state && state !== 'free' ? [[entry.id, state]] : [];
    });
    return {
      success: failed.length === 0,
      restoredCount: restored.length,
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
    await broadcastRestoredFiles(await settleInterrupted());
    return work();
  });
}

/** So many files are broadcast in one turn of the event loop. */
const BATCH_SIZE = 50;

/** Sends restored files to all windows, with their marks and edits. */
export async function broadcastRestoredFiles(filePaths: readonly string[]): Promise<void> {
  for (const batch of chunk(filePaths, BATCH_SIZE)) {
    broadcastAll('onFilesFoundBatch', getFileEntries(batch));
    await nextTurn();
  }
  await broadcastMarks(filePaths);
}
