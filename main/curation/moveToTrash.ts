import path from 'node:path';
import type { AnswerOf, PushedWith } from '../../bridge/contract/index.ts';
import { broadcastAll } from '../../bridge/main/index.ts';
import { tellOfMarks } from '../folders/index.ts';
import { getFileEntries } from '../store/index.ts';
import { inTurn } from './inTurn.ts';
import { filesWithinReach } from './oldPlace.ts';
import { recordTrashed } from './records.ts';
import { carry } from './transit.ts';
import { cleanupEmptyUnits, generateTrashUnitId, openUnit } from './trashFolder.ts';

type TellProgress = (...progress: PushedWith<'onTrashMoveProgress'>) => void;

/** Moves files of the library out of their folders, into one unit of the trash. */
export function moveToTrash(
  given: readonly string[],
  onProgress: TellProgress = () => {},
): Promise<AnswerOf<'trashMoveToTrash'>> {
  const filePaths = [...new Set(given)];
  return inTurn(async () => {
    const placeFor = await openUnit(generateTrashUnitId());
    const deletedAt = Date.now();
    const photos = filePaths.map((originalPath, index) => {
      const fileName = path.basename(originalPath);
      return { originalPath, fileName, current: index + 1, trashPath: placeFor(fileName) };
    });

    const reached = await filesWithinReach(filePaths);
    const moved = await carry(
      photos.filter(({ originalPath }) => reached.has(originalPath)),
      'to the trash',
      (lot) => recordTrashed(lot, deletedAt),
      ({ originalPath, current, fileName }) => {
        onProgress({ current, total: photos.length, fileName });
        if (getFileEntries([originalPath]).length === 0) throw new Error('It is not in the library');
      },
    );
    await cleanupEmptyUnits();

    const movedPaths = new Set(moved.map(({ originalPath }) => originalPath));
    const failedPaths = filePaths.filter((filePath) => !movedPaths.has(filePath));
    if (moved.length > 0) broadcastAll('onFilesRemovedBatch', [...movedPaths]);
    await tellOfMarks(moved.map(({ trashPath }) => trashPath));
    return { success: failedPaths.length === 0, movedCount: moved.length, failedPaths, autoPurgedCount: 0 };
  });
}
