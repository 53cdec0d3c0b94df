import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { isPackage } from '../../common/library/packages.ts';
import { isKeptByPrograms, isSystemFolder } from '../../common/library/systemFolders.ts';
import { getManagedFolderAt, getPersistedFolders } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { askDisk, pathExists } from '../volumes/index.ts';
import { isStillThere } from './isStillThere.ts';
import { KIVOMA_MARKER_FILE_NAME, readFolderId } from './marker.ts';
import { ensureManagedFolderForPath } from './recognizeFolder.ts';

/**
 * Searches the roots within reach for the folders of missing files, in case they were moved there, and has their records
 * follow. Call it before missing files are forgotten: the files of a moved folder are not gone. Also after a scan, which
 * doesn't meet a folder that moves meanwhile to where the scan has been.
 */
export async function followMovedFolders(missing: readonly string[]): Promise<void> {
  const moved = await findMoved(missing);
  if (moved.size === 0) return;
  const roots = getPersistedFolders().map(({ folderPath }) => folderPath);
  for (const root of roots) {
    if (!(await pathExists(root))) continue;
    for await (const folder of markedFoldersIn(root, [...roots, userDataFolder()])) {
      const folderId = await readFolderId(folder);
      if (folderId && moved.has(folderId)) await ensureManagedFolderForPath(folder, root);
    }
  }
}

/** The ids of the folders around these files that are not found at their paths. Another folder can be there. */
async function findMoved(filePaths: readonly string[]): Promise<ReadonlySet<string>> {
  const above = new Set<string>();
  for (const filePath of filePaths)
    for (let folder = path.dirname(filePath); !above.has(folder); folder = path.dirname(folder))
      above.add(folder);
  const moved = new Set<string>();
  for (const folder of above) {
    const known = getManagedFolderAt(folder);
    if (known && (await isStillThere(known)) === false) moved.add(known.folderId);
  }
  return moved;
}

/** The folders in a root that carry a marker. What doesn't answer is left out. */
async function* markedFoldersIn(root: string, except: readonly string[]): AsyncGenerator<string> {
  const waiting = [root];
  for (let folder = waiting.pop(); folder !== undefined; folder = waiting.pop()) {
    const directory = folder;
    const entries = await askDisk(directory, () => readdir(directory, { withFileTypes: true })).catch(
      () => [],
    );
    if (entries.some(({ name }) => name === KIVOMA_MARKER_FILE_NAME)) yield directory;
    for (const entry of entries) {
      const inside = path.join(directory, entry.name);
      const isSearched = !entry.name.startsWith('.') && !isSystemFolder(entry.name) && !isPackage(entry.name);
      const isPassedOver = except.includes(inside) || isKeptByPrograms(inside, root);
      if (entry.isDirectory() && isSearched && !isPassedOver) waiting.push(inside);
    }
  }
}
