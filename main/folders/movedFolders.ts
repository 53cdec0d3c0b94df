import { glob } from 'node:fs/promises';
import path from 'node:path';
import type { ManagedFolder } from '../../common/library/folders.ts';
import { getManagedFoldersByPrefix, getPersistedFolders } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { ensureManagedFolderForPath } from './follow.ts';
import { KIVOMA_MARKER_FILE_NAME, readFolderMarker } from './marker.ts';
import { photosLeftBy } from './replacedFolders.ts';

/**
 * Follows the folders of missing files that were renamed or moved within the roots that are within reach. Call it after
 * the files were looked for, and before they are forgotten: those of such a folder are not gone.
 */
export async function followMovedFolders(missing: readonly string[]): Promise<void> {
  const roots: string[] = [];
  for (const { folderPath } of getPersistedFolders())
    if (await pathExists(folderPath)) roots.push(folderPath);
  const above = foldersAbove(missing);
  const follow = async () => {
    const known = roots.flatMap(getManagedFoldersByPrefix);
    const moved = await idsOfMoved(known.filter(({ folderPath }) => above.has(folderPath)));
    if (moved.size > 0) await search(roots, moved);
    return moved.size > 0;
  };
  // A folder that is moved during the search can be missed, and photos that are forgotten lose their tags.
  if (await follow()) await follow();
}

async function search(roots: readonly string[], moved: ReadonlySet<string>): Promise<void> {
  // The files of a root inside another belong to the inner one.
  for (const root of roots.toSorted((one, other) => other.length - one.length)) {
    for await (const marker of glob(`**/${KIVOMA_MARKER_FILE_NAME}`, { cwd: root })) {
      const folderPath = path.join(root, path.dirname(marker));
      const found = await readFolderMarker(folderPath);
      if (found && moved.has(found.folderId)) await ensureManagedFolderForPath(folderPath, root);
    }
  }
}

function foldersAbove(filePaths: readonly string[]): Set<string> {
  const folders = new Set<string>();
  for (const filePath of filePaths)
    for (let folder = path.dirname(filePath); !folders.has(folder); folder = path.dirname(folder))
      folders.add(folder);
  return folders;
}

/** Those that are not at their paths any more. Another folder can be there by now. */
async function idsOfMoved(folders: readonly ManagedFolder[]): Promise<Set<string>> {
  const moved = new Set<string>();
  for (const folder of folders) {
    const { folderPath, folderId } = folder;
    if (!(await pathExists(folderPath)) || (await photosLeftBy(folder, await readFolderMarker(folderPath))))
      moved.add(folderId);
  }
  return moved;
}
