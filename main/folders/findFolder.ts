import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { getManagedFolderById } from '../store/index.ts';
import { askDisk, getMountPoint, pathExists } from '../volumes/index.ts';
import { readFolderMarker } from './marker.ts';

/**
 * Finds the folder whose marker has this id: at its last path, at the path that the library knows, or beside the last
 * path when the folder or one around it was renamed since the last scan. Null when it is not found.
 */
export async function findFolder(folderId: string, lastPath: string): Promise<string | null> {
  const isAt = async (place: string) => (await readFolderMarker(place))?.folderId === folderId;
  for (const place of [lastPath, getManagedFolderById(folderId)?.folderPath ?? lastPath])
    if (await isAt(place)) return place;
  const above = await nearestFolderAbove(lastPath);
  // The folder's disk is not mounted.
  if (getMountPoint(above) !== getMountPoint(lastPath)) return null;
  const entries = await askDisk(above, () => readdir(above, { withFileTypes: true })).catch(() => []);
  const [, ...inside] = path.relative(above, lastPath).split(path.sep);
  const places = entries
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => path.join(above, name, ...inside));
  const areFound = await Promise.all(places.map(isAt));
  return places[areFound.indexOf(true)] ?? null;
}

async function nearestFolderAbove(folderPath: string): Promise<string> {
  const above = path.dirname(folderPath);
  return above === folderPath || (await pathExists(above)) !== false ? above : nearestFolderAbove(above);
}
