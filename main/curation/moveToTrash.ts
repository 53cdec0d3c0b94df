import { lstat } from 'node:fs/promises';
import path from 'node:path';
import { uniq } from 'es-toolkit';
import type { AnswerOf, PushedWith } from '../../bridge/contract/index.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { withPhotoLock } from '../files/index.ts';
import { broadcastMarks, broadcastRemovedFiles, parkReplacedPhotos } from '../folders/index.ts';
import { getFileEntries } from '../store/index.ts';
import type { Causes } from './attempt.ts';
import { moveJournaled } from './moveJournaled.ts';
import { foreignVolumesOf, reachableFiles, recognizeFoldersOf } from './reachableFiles.ts';
import { recordTrashed } from './records.ts';
import { besideRaw, findHidden, showLeft, withFollowers } from './sidecars.ts';
import { cleanupEmptyUnits, generateTrashUnitId, openUnit } from './trashFolder.ts';

type ProgressListener = (...progress: PushedWith<'onTrashMoveProgress'>) => void;

/** Moves files of the library out of their folders, into one unit of the trash. */
export function moveToTrash(
  given: readonly string[],
  onProgress: ProgressListener = () => {},
): Promise<AnswerOf<'trashMoveToTrash'>> {
  const filePaths = uniq(given);
  // The photos that the user has chosen, as they are listed at this moment. Before it is their turn, other photos may
  // come to their paths.
  const chosen = new Map(getFileEntries(filePaths).map((file) => [file.filePath, file]));
  return withPhotoLock(filePaths, async () => {
    const trashPathFor = await openUnit(generateTrashUnitId());
    const deletedAt = Date.now();
    const photos = filePaths.map((originalPath, index) => {
      const fileName = path.basename(originalPath);
      return { originalPath, fileName, current: index + 1, trashPath: trashPathFor(fileName) };
    });

    const reached = await reachableFiles(filePaths);
    await recognizeFoldersOf(reached);
    const hidden = await findHidden(reached);
    const foreignVolumes = await foreignVolumesOf(reached);
    const chosenPhotos = photos.filter(({ originalPath }) => reached.has(originalPath));
    const rawFiles = new Map(chosenPhotos.map((photo) => [photo.originalPath, photo]));
    const followers = hidden.flatMap(({ filePath, rawPath, belongsToRaw }) => {
      const raw = belongsToRaw && rawFiles.get(rawPath);
      if (!raw) return [];
      const trashPath = besideRaw(raw.trashPath, filePath);
      return [{ ...raw, originalPath: filePath, trashPath, rawInTrash: raw.trashPath }];
    });
    const causes: Causes = new Set();
    const moved = await moveJournaled(
      withFollowers(chosenPhotos, followers),
      'to the trash',
      causes,
      (batch) => recordTrashed(batch, deletedAt, foreignVolumes),
      async ({ originalPath, current, fileName }) => {
        if (!rawFiles.has(originalPath)) return;
        onProgress({ current, total: photos.length, fileName });
        await assertInPlace(chosen.get(originalPath));
      },
    );
    await cleanupEmptyUnits();

    const movedPaths = new Set(moved.map(({ originalPath }) => originalPath));
    const failedPaths = filePaths.filter((filePath) => !movedPaths.has(filePath));
    broadcastRemovedFiles([...movedPaths]);
    await showLeft(hidden, movedPaths);
    await broadcastMarks(moved.map(({ trashPath }) => trashPath));
    return {
      success: failedPaths.length === 0,
      movedCount: filePaths.length - failedPaths.length,
      failedPaths,
      autoPurgedCount: 0,
      ...(failedPaths.length > 0 && causes.size > 0 && { causes: [...causes] }),
    };
  });
}

/** Fails unless the photo that the user has seen is still the one that the library knows at its path. */
async function assertInPlace(seen: FileEntry | undefined): Promise<void> {
  if (!seen) throw new Error('It is not in the library');
  const { filePath, fileSize, mtime } = seen;
  // Another folder or photo may have come to the path since the last scan, or while others were moved.
  if (!sameSourceVersion(await lstat(filePath), fileSize, mtime)) {
    await recognizeFoldersOf([filePath]);
    await parkReplacedPhotos([filePath]);
  }
  const [listed] = getFileEntries([filePath]);
  if (listed?.fileSize !== fileSize || listed.mtime !== mtime)
    throw new Error('Another photo has come to its path');
}
