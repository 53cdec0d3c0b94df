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
    const places = await reopenOldPlaces(entries);
    const returning = entries.filter(({ originalPath }) => places.get(originalPath) === 'free');
    const restored = await carry(returning, 'to its folder', recordRestored);
    await cleanupEmptyUnits();
    const restoredPaths = restored.map(({ originalPath }) => originalPath);
    await tellOfReturned(restoredPaths);

    const arrived = new Set(restored);
    const failed = entries.filter((entry) => !arrived.has(entry));
    // Several files in the trash can have the same place.
    for (const filePath of restoredPaths) places.set(filePath, 'taken');
    const reasons = failed.flatMap(({ id, originalPath }) => {
      const place = places.get(originalPath);
      return place && place !== 'free' ? [[id, place]] : [];
    });
    return {
      success: failed.length === 0,
      restoredCount: restored.length,
      failedEntries: failed.map(({ id }) => id),
      ...(reasons.length > 0 && { reasons: Object.fromEntries(reasons) }),
    };
  });
}
