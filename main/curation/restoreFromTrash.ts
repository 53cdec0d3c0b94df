import type { AnswerOf } from '../../bridge/contract/index.ts';
import { getTrashEntriesByIds } from '../store/index.ts';
import { inTurn } from './inTurn.ts';
import { reopenOldPlaces } from './oldPlace.ts';
import { recordRestored } from './records.ts';
import { tellOfReturned } from './tellWindows.ts';
import { carry } from './transit.ts';
import { cleanupEmptyUnits } from './trashFolder.ts';

/** Brings files back to their folders, with their times and all that was done with them. */
export function restoreFromTrash(entryIds: readonly number[]): Promise<AnswerOf<'trashRestore'>> {
  return inTurn(async () => {
    const entries = getTrashEntriesByIds(entryIds);
    const free = await reopenOldPlaces(entries.map(({ originalPath }) => originalPath));
    const returning = entries.filter(({ originalPath }) => free.has(originalPath));
    const restored = await carry(returning, 'to its folder', recordRestored);
    await cleanupEmptyUnits();
    await tellOfReturned(restored.map(({ originalPath }) => originalPath));

    const arrived = new Set(restored);
    const failed = entries.filter((entry) => !arrived.has(entry));
    return {
      success: failed.length === 0,
      restoredCount: restored.length,
      failedEntries: failed.map(({ id }) => id),
    };
  });
}
