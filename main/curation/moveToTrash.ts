import path from 'node:path';
import { uniqBy } from 'es-toolkit';
import type { AnswerOf, PushedWith } from '../../bridge/contract/index.ts';
import { foldName } from '../../common/base/paths.ts';
import { rootOf, type SeenFile } from '../store/index.ts';
import type { Causes } from './attempt.ts';
import { moveJournaled } from './moveJournaled.ts';
import { foreignVolumesOf } from './reachableFiles.ts';
import { recordTrashed, type TrashPaths } from './records.ts';
import { besideRaw, type Shot } from './sidecars.ts';
import { assertInPlace, takeFromFolders } from './takeFromFolders.ts';
import { cleanupEmptyUnits, generateTrashUnitId, openUnit } from './trashFolder.ts';

type ProgressListener = (...progress: PushedWith<'onTrashMoveProgress'>) => void;
/** `seen` is the photo that the user has chosen. What that hides lacks it. */
type Photo = TrashPaths & { seen?: SeenFile };

/** Moves files of the library out of their folders, into one unit of the trash. */
export async function moveToTrash(
  given: readonly string[],
  onProgress: ProgressListener = () => {},
): Promise<AnswerOf<'trashMoveToTrash'>> {
  const causes: Causes = new Set();
  const { count: movedCount, failedPaths } = await takeFromFolders(given, 'trash', async (shots) => {
    const trashPathFor = await openUnit(generateTrashUnitId());
    const deletedAt = Date.now();
    const foreignVolumes = await foreignVolumesOf(shots.map(([{ filePath }]) => filePath));
    const total = new Set(given).size;
    let current = total - shots.length;
    const moved = await moveJournaled(
      shots.map((shot) => {
        const root = rootOf(shot[0].filePath)?.folderPath ?? '';
        return placeInTrash(shot, trashPathFor, foreignVolumes.get(root));
      }),
      'to the trash',
      causes,
      (batch) => recordTrashed(batch, deletedAt),
      async ({ seen }) => {
        if (!seen) return;
        onProgress({ current: ++current, total, fileName: path.basename(seen.filePath) });
        await assertInPlace(seen);
      },
    );
    await cleanupEmptyUnits();
    return new Map(moved.map(({ originalPath, trashPath }) => [originalPath, trashPath]));
  });
  return {
    success: failedPaths.length === 0,
    movedCount,
    failedPaths,
    autoPurgedCount: 0,
    ...(failedPaths.length > 0 && causes.size > 0 && { causes: [...causes] }),
  };
}

function placeInTrash(
  [photo, ...hidden]: Shot<SeenFile>,
  trashPathFor: (name: string) => string,
  foreignVolume?: string,
): Shot<Photo> {
  const trashPath = trashPathFor(path.basename(photo.filePath));
  const following = hidden.map(({ filePath }) => ({
    originalPath: filePath,
    trashPath: besideRaw(trashPath, filePath),
    foreignVolume,
  }));
  return [
    { originalPath: photo.filePath, trashPath, foreignVolume, seen: photo },
    // Some disks have files whose names differ in letter case alone. The trash has room for one of them.
    ...uniqBy(following, (file) => foldName(file.trashPath)),
  ];
}
