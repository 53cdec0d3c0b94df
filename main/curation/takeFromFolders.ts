import { lstat } from 'node:fs/promises';
import path from 'node:path';
import { uniq } from 'es-toolkit';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { withPhotoLock } from '../files/index.ts';
import {
  broadcastMarks,
  broadcastRemovedFiles,
  parkReplacedPhotos,
  recognizeFolder,
  reportRootsAgain,
} from '../folders/index.ts';
import { getFileEntries, pathOfRecords, type SeenFile } from '../store/index.ts';
import { reachableFiles, recognizeFoldersOf } from './reachableFiles.ts';
import { findHidden, goesTo, type Shot, showLeft, type Target } from './sidecars.ts';
import { isInTrash } from './trashFolder.ts';

/**
 * Has `take` remove photos of the library from their folders, together with the hidden files that belong to them, and has
 * the windows follow. `take` answers the paths of all files that have gone, each with the one that has its marks now.
 * Answers how many of the photos have gone, and those that have not.
 */
export function takeFromFolders(
  given: readonly string[],
  target: Target,
  take: (shots: Shot<SeenFile>[]) => Promise<Map<string, string>>,
): Promise<{ count: number; failedPaths: string[] }> {
  const filePaths = uniq(given);
  // The photos that the user has chosen, as they are listed at this moment. Before it is their turn, other photos may
  // come to their paths.
  const chosen = new Map(getFileEntries(filePaths).map((file) => [file.filePath, file]));
  return withPhotoLock(filePaths, async () => {
    // Photos that were chosen twice have gone by now.
    const waiting = filePaths.filter((filePath) => !isInTrash(pathOfRecords(filePath)));
    const reached = await reachableFiles(waiting);
    await recognizeFoldersOf(reached);
    const hidden = await findHidden(reached);
    const following = Map.groupBy(hidden.filter(goesTo(target)), ({ rawPath }) => rawPath);
    const shots = waiting.flatMap((filePath): Shot<SeenFile>[] => {
      const photo = reached.has(filePath) && chosen.get(filePath);
      return photo ? [[photo, ...(following.get(filePath) ?? [])]] : [];
    });
    const gone = await take(shots);
    broadcastRemovedFiles([...gone.keys()]);
    await showLeft(hidden, new Set(gone.keys()));
    await broadcastMarks([...gone.values()]);
    const failedPaths = waiting.filter((filePath) => !gone.has(filePath));
    // Not earlier: a scan lists photos that were saved again in their new versions, which would then be refused.
    if (failedPaths.length > 0) reportRootsAgain();
    return { count: filePaths.length - failedPaths.length, failedPaths };
  });
}

/** Fails unless the photo that the user has seen is still the one that the library knows at its path. */
export async function assertInPlace({ filePath, fileSize, mtime }: SeenFile): Promise<void> {
  // Another folder or photo may have come to the path since the last scan, or while others were moved.
  if (!sameSourceVersion(await lstat(filePath), fileSize, mtime)) {
    await recognizeFolder(path.dirname(filePath));
    await parkReplacedPhotos([filePath]);
  }
  const [listed] = getFileEntries([filePath]);
  if (listed?.fileSize !== fileSize || listed.mtime !== mtime)
    throw new Error('Another photo has come to its path');
}
