import path from 'node:path';
import { uniq } from 'es-toolkit';
import type { AnswerOf, PushedWith } from '../../bridge/contract/index.ts';
import { broadcastAll } from '../../bridge/main/index.ts';
import { withPhotoLock } from '../files/index.ts';
import { broadcastMarks, recognizeFolder } from '../folders/index.ts';
import { getFileEntries } from '../store/index.ts';
import { moveJournaled } from './moveJournaled.ts';
import { reachableFiles } from './reachableFiles.ts';
import { recordTrashed } from './records.ts';
import { sidecarsBeside } from './sidecars.ts';
import { cleanupEmptyUnits, generateTrashUnitId, openUnit } from './trashFolder.ts';

type ProgressListener = (...progress: PushedWith<'onTrashMoveProgress'>) => void;

/** Moves files of the library out of their folders, into one unit of the trash. */
export function moveToTrash(
  given: readonly string[],
  onProgress: ProgressListener = () => {},
): Promise<AnswerOf<'trashMoveToTrash'>> {
  const filePaths = uniq(given);
  // Until it is their turn, or their folders are recognized, other photos may be listed at the paths.
  const chosen = new Map(getFileEntries(filePaths).map((file) => [file.filePath, file]));
  return withPhotoLock(filePaths, async () => {
    const trashPathFor = await openUnit(generateTrashUnitId());
    const deletedAt = Date.now();
    const photos = filePaths.map((originalPath, index) => {
      const fileName = path.basename(originalPath);
      return { originalPath, fileName, current: index + 1, trashPath: trashPathFor(fileName) };
    });

    const reached = await reachableFiles(filePaths);
    for (const folder of new Set(Array.from(reached, path.dirname))) await recognizeFolder(folder);
    const sidecars = await sidecarsBeside(reached);
    const moved = await moveJournaled(
      photos.filter(({ originalPath }) => reached.has(originalPath)),
      'to the trash',
      (batch) => recordTrashed(batch, deletedAt),
      ({ originalPath, current, fileName }) => {
        onProgress({ current, total: photos.length, fileName });
        const [listed, seen] = [getFileEntries([originalPath])[0], chosen.get(originalPath)];
        if (!listed || !seen) throw new Error('It is not in the library');
        if (listed.fileSize !== seen.fileSize || listed.mtime !== seen.mtime)
          throw new Error('Another photo has come to its path');
      },
    );
    const movedPaths = new Set(moved.map(({ originalPath }) => originalPath));
    const following = Array.from(sidecars).flatMap(([originalPath, owner]) =>
      movedPaths.has(owner) ? { originalPath, trashPath: trashPathFor(path.basename(originalPath)) } : [],
    );
    await moveJournaled(following, 'to the trash', (batch) => recordTrashed(batch, deletedAt));
    await cleanupEmptyUnits();

    const failedPaths = filePaths.filter((filePath) => !movedPaths.has(filePath));
    if (moved.length > 0) broadcastAll('onFilesRemovedBatch', [...movedPaths]);
    await broadcastMarks(moved.map(({ trashPath }) => trashPath));
    return { success: failedPaths.length === 0, movedCount: moved.length, failedPaths, autoPurgedCount: 0 };
  });
}
