import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { getManagedFolderById } from '../store/index.ts';
import { askDisk, getMountPoint, pathExists } from '../volumes/index.ts';
import { readFolderMarker } from './marker.ts';

/**
 * Where the folder with this id is now: in its place or, when it was renamed since the last scan, beside that. The same
 * holds for the folders around it. Null when it is not found.
 */
export async function findFolder(folderId: string, lastPath: string): Promise<string | null> {
  const isAt = async (place: string) => (await readFolderMarker(place))?.folderId === folderId;
  for (const place of [lastPath, getManagedFolderById(folderId)?.folderPath ?? lastPath])
    if (await isAt(place)) return place;
  const above = await nearestFolderAbove(lastPath);
  // Its disk is away.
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
