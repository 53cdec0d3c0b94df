import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { getManagedFolderById, readFilesInside } from '../store/index.ts';
import { askDisk, getMountPoint, pathExists } from '../volumes/index.ts';
import { KIVOMA_MARKER_FILE_NAME, readFolderId } from './marker.ts';
import { followMovedFolders } from './movedFolders.ts';

/**
 * Finds the folder whose marker has this id: at its last path, at the path that the library knows, or beside the last
 * path when the folder or one around it was renamed since the last scan. The whole library is searched when photos that
 * are listed in the folder may have moved with it. Null when it is not found.
 */
export async function findFolder(folderId: string, lastPath: string): Promise<string | null> {
  const isAt = async (place: string) => (await readFolderId(place)) === folderId;
  const knownPath = () => getManagedFolderById(folderId)?.folderPath ?? lastPath;
  for (const place of [lastPath, knownPath()]) if (await isAt(place)) return place;
  const above = await nearestFolderAbove(lastPath);
  // The folder's disk is not mounted.
  if (getMountPoint(above) !== getMountPoint(lastPath)) return null;
  const entries = await askDisk(above, () => readdir(above, { withFileTypes: true })).catch(() => null);
  if (!entries) return null;
  const [moved = '', ...inside] = path.relative(above, lastPath).split(path.sep);
  const places = entries
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => path.join(above, name, ...inside));
  const areFound = await Promise.all(places.map(isAt));
  const found = places[areFound.indexOf(true)];
  if (found !== undefined) return found;
  const [listed = []] = readFilesInside(path.join(above, moved), '');
  if (listed.length === 0) return null;
  await followMovedFolders([path.join(lastPath, KIVOMA_MARKER_FILE_NAME)]);
  return (await isAt(knownPath())) ? knownPath() : null;
}

async function nearestFolderAbove(folderPath: string): Promise<string> {
  const above = path.dirname(folderPath);
  return above === folderPath || (await pathExists(above)) !== false ? above : nearestFolderAbove(above);
}
