import path from 'node:path';
import { holdUnlessAway, nameOfForeignVolume, recognizeFolder, reportRootsAgain } from '../folders/index.ts';
import { getPersistedFolders, rootOf } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';

/**
 * Answers the files whose folders can be reached, so that an ejected disk or a sleeping share is not waited for file by
 * file.
 */
export async function reachableFiles(filePaths: readonly string[]): Promise<Set<string>> {
  const folders = Map.groupBy(filePaths, (filePath) => path.dirname(filePath));
  const found = await Promise.all(
    Array.from(folders, async ([folder, files]) => ((await pathExists(folder)) ? files : [])),
  );
  return new Set(found.flat());
}

/**
 * Answers the reachable files whose own disk is there, as far as that can be checked: on another disk in its place, a
 * file only seems to be gone. This looks at all volumes, which can take some seconds.
 */
export async function filesOnOwnDisks(filePaths: readonly string[]): Promise<Set<string>> {
  const found = await reachableFiles(filePaths);
  const filesOfRoots = Map.groupBy([...found], (filePath) => rootOf(filePath)?.folderPath);
  for (const root of getPersistedFolders()) {
    const files = filesOfRoots.get(root.folderPath);
    const held = files && (await holdUnlessAway(root));
    await held?.release();
    if (held === null) for (const filePath of files ?? []) found.delete(filePath);
  }
  return found;
}

/**
 * Finds out which folders the files are in: since the last scan, others may have come to the paths, with photos of the
 * same names. Windows then have all scanned. Otherwise the whole folder would seem to have been deleted.
 */
export async function recognizeFoldersOf(filePaths: Iterable<string>): Promise<void> {
  for (const folder of new Set(Array.from(filePaths, path.dirname)))
    if (await recognizeFolder(folder)) reportRootsAgain();
}

/**
 * Answers, by root, the names of cards that are mounted at the roots of these files instead of the roots' own cards.
 */
export async function foreignVolumesOf(filePaths: Iterable<string>): Promise<Map<string, string>> {
  const found = new Map<string, string>();
  const roots = new Set(Array.from(filePaths, (filePath) => rootOf(filePath)?.folderPath ?? ''));
  for (const root of roots) {
    const name = await nameOfForeignVolume(root);
    if (name) found.set(root, name);
  }
  return found;
}
