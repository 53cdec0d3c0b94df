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
/** Calls that follow each other within this time belong to one scan, which calls once for each root. */
const SAME_SCAN_MS = 10_000;

/** The ids of the folders that this scan has searched for in vain. */
const searched = new Set<string>();
let lastAskedAt = 0;

/**
 * Searches the roots within reach for the folders of missing files, in case they were renamed or moved, and has their
 * records follow. Call it before missing files are forgotten: the files of a moved folder are not gone.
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
  // A scan calls once for each root, and each search goes through all of them. So this one covers the next calls, too.
  const wanted = [...moved, ...(await findGone(roots.flatMap(getManagedFoldersByPrefix)))];
  // Searched twice, since a folder that is moved during the search can be missed, and forgotten photos lose their tags.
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
  // Inner roots come first: the files of a root inside another belong to the inner one.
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

/** The folders that are not found at their paths. Another folder can be there. */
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
