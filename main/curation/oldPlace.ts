import { mkdir, readdir, stat } from 'node:fs/promises';
import path from 'node:path';
import type { PersistedFolder } from '../../common/folders.ts';
import { isAtOrUnder } from '../../common/paths.ts';
import { someAtATime } from '../../common/someAtATime.ts';
import { getPersistedFolders } from '../store/index.ts';
import { getMountPoint, pathExists, readVolumes, sameVolumeUUID, type Volumes } from '../volumes/index.ts';

/** The root folder that a file belongs to: the innermost. */
export function rootOf(filePath: string): PersistedFolder | undefined {
  const roots = getPersistedFolders().filter(({ folderPath }) => isAtOrUnder(filePath, folderPath));
  return roots.toSorted((one, other) => other.folderPath.length - one.folderPath.length)[0];
}

/** Those of the files whose folders answer: an ejected disk or a sleeping share must not be waited for file by file. */
export async function filesWithinReach(filePaths: readonly string[]): Promise<Set<string>> {
  const folders = Map.groupBy(filePaths, (filePath) => path.dirname(filePath));
  const found = await Promise.all(
    Array.from(folders, async ([folder, files]) => ((await pathExists(folder)) ? files : [])),
  );
  return new Set(found.flat());
}

/**
 * Makes the folders anew to which files are to return, and answers the paths that are free for them. Nothing is made
 * where another disk is mounted now, or none: what is written there is out of sight when the right one comes back.
 */
export async function reopenOldPlaces(filePaths: readonly string[]): Promise<Set<string>> {
  const volumes = await readVolumes();
  const returning: string[] = [];
  for (const [folder, files] of Map.groupBy(filePaths, (filePath) => path.dirname(filePath))) {
    const root = rootOf(folder);
    if (root && !(await isInPlace(root, volumes))) continue;
    // Should it fail, the folder is not within reach.
    if (root) await mkdir(folder, { recursive: true }).catch(() => {});
    returning.push(...files);
  }
  const free = await filesWithinReach(returning);
  await someAtATime(8, [...free], async (filePath) => {
    if ((await pathExists(filePath)) === false) return;
    console.warn(`[trash] Restore target already exists: ${filePath}`);
    free.delete(filePath);
  });
  return free;
}

async function isInPlace({ folderPath, volumeUUID, addedAt }: PersistedFolder, volumes: Volumes) {
  if (!(await pathExists(getMountPoint(folderPath)))) return false;
  const identity = volumes.identityOf(folderPath);
  if (volumeUUID !== null) return identity !== null && sameVolumeUUID(identity, volumeUUID);
  if (!(await pathExists(folderPath))) return false;
  // A disk that is not mounted can leave an empty folder, which hasn't changed since before it became a root.
  return (await readdir(folderPath)).length > 0 || (await stat(folderPath)).mtimeMs >= addedAt;
}
