import { glob } from 'node:fs/promises';
import path from 'node:path';
import type { ManagedFolder } from '../../common/folders.ts';
import { getManagedFoldersByPrefix, getPersistedFolders } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { ensureManagedFolderForPath } from './follow.ts';
import { KIVOMA_MARKER_FILE_NAME, readFolderMarker } from './marker.ts';

/**
 * Follows the folders that were renamed or moved within the roots that are within reach. Call it before files are
 * forgotten: those of such a folder are not gone.
 */
export async function followMovedFolders(): Promise<void> {
  const roots: string[] = [];
  for (const { folderPath } of getPersistedFolders())
    if (await pathExists(folderPath)) roots.push(folderPath);
  const lost = await idsOfLost(roots.flatMap(getManagedFoldersByPrefix));
  if (lost.size === 0) return;

  // The files of a root inside another belong to the inner one.
  for (const root of roots.toSorted((one, other) => other.length - one.length)) {
    for await (const marker of glob(`**/${KIVOMA_MARKER_FILE_NAME}`, { cwd: root })) {
      const folderPath = path.join(root, path.dirname(marker));
      const found = await readFolderMarker(folderPath);
      if (found && lost.has(found.folderId)) await ensureManagedFolderForPath(folderPath, root);
    }
  }
}

async function idsOfLost(folders: readonly ManagedFolder[]): Promise<Set<string>> {
  const lost = new Set<string>();
  for (const { folderPath, folderId } of folders) if (!(await pathExists(folderPath))) lost.add(folderId);
  return lost;
}
