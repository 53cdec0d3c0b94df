import { glob } from 'node:fs/promises';
import path from 'node:path';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import type { ManagedFolder } from '../../common/library/folders.ts';
import {
  getManagedFolderAt,
  getManagedFolderById,
  getManagedFoldersByPrefix,
  getPersistedFolders,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { ensureManagedFolderForPath } from './follow.ts';
import { KIVOMA_MARKER_FILE_NAME, readFolderMarker } from './marker.ts';
import { photosLeftBy } from './replacedFolders.ts';

/** How many folders are looked for together. */
const CONCURRENCY = 8;
/** A scan comes to its next root in less time. */
const SAME_SCAN_MS = 10_000;

/** The ids of the folders that were searched for in vain since a scan has begun to ask. */
const searched = new Set<string>();
let lastAskedAt = 0;

/**
 * Follows the folders of missing files that were renamed or moved within the roots that are within reach. Call it after
 * the files were looked for, and before they are forgotten: those of such a folder are not gone.
 */
export async function followMovedFolders(missing: readonly string[]): Promise<void> {
  if (performance.now() - lastAskedAt > SAME_SCAN_MS) searched.clear();
  await followUnlessSearched(missing);
  lastAskedAt = performance.now();
}

async function followUnlessSearched(missing: readonly string[]): Promise<void> {
  const above = [...foldersAbove(missing)].flatMap((folder) => getManagedFolderAt(folder) ?? []);
  const moved = await findMoved(above.filter(({ folderId }) => !searched.has(folderId)));
  if (moved.length === 0) return;
  const roots: string[] = [];
  for (const { folderPath } of getPersistedFolders())
    if (await pathExists(folderPath)) roots.push(folderPath);
  // A scan asks for each root in turn, and all of them are searched each time. So this covers what it will ask for next.
  const wanted = [...moved, ...(await findGone(roots.flatMap(getManagedFoldersByPrefix)))];
  // A folder that is moved during the search can be missed, and photos that are forgotten lose their tags.
  for (let search = 0; search < 2; search++) {
    const unfound = idsOfUnfound(wanted);
    if (unfound.size > 0) await searchRoots(roots, unfound);
  }
  for (const folderId of idsOfUnfound(wanted)) searched.add(folderId);
}

const idsOfUnfound = (wanted: readonly ManagedFolder[]): Set<string> =>
  new Set(
    wanted
      .filter(({ folderId, folderPath }) => getManagedFolderById(folderId)?.folderPath === folderPath)
      .map(({ folderId }) => folderId),
  );

async function searchRoots(roots: readonly string[], moved: ReadonlySet<string>): Promise<void> {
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
async function findMoved(folders: readonly ManagedFolder[]): Promise<ManagedFolder[]> {
  const moved: ManagedFolder[] = [];
  for (const folder of folders) {
    const { folderPath } = folder;
    if (!(await pathExists(folderPath)) || (await photosLeftBy(folder, await readFolderMarker(folderPath))))
      moved.push(folder);
  }
  return moved;
}

async function findGone(folders: readonly ManagedFolder[]): Promise<ManagedFolder[]> {
  const gone: ManagedFolder[] = [];
  await forEachConcurrent(CONCURRENCY, folders, async (folder) => {
    if ((await pathExists(folder.folderPath)) === false) gone.push(folder);
  });
  return gone;
}
