import { constants } from 'node:fs';
import { access, lstat, unlink } from 'node:fs/promises';
import path from 'node:path';
import type { AnswerOf, PushedWith } from '../../bridge/contract/index.ts';
import { broadcastAll } from '../../bridge/main/index.ts';
import { duplicate } from './duplicate.ts';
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
    const reached = await filesWithinReach(filePaths);
    const files = filePaths.map((originalPath, index) => {
      const fileName = path.basename(originalPath);
      return { originalPath, fileName, current: index + 1, trashPath: placeFor(fileName) };
    });

    const moved = await carry(
      files.filter(({ originalPath }) => reached.has(originalPath)),
      'trash',
      async ({ originalPath, trashPath, fileName, current }) => {
        onProgress({ current, total: files.length, fileName });
        // Found out before a card is copied that can't be written to.
        await access(path.dirname(originalPath), constants.W_OK);
        await duplicate(originalPath, trashPath);
        recordTrashed({ originalPath, trashPath }, await lstat(trashPath), deletedAt);
        await unlink(originalPath);
      },
    );
    await cleanupEmptyUnits();

    const movedPaths = new Set(moved.map(({ originalPath }) => originalPath));
    const failedPaths = filePaths.filter((filePath) => !movedPaths.has(filePath));
    if (moved.length > 0) broadcastAll('onFilesRemovedBatch', [...movedPaths]);
    return { success: failedPaths.length === 0, movedCount: moved.length, failedPaths, autoPurgedCount: 0 };
  });
}
