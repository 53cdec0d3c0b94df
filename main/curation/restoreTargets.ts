import { stat } from 'node:fs/promises';
import path from 'node:path';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { foldName, hasPathPrefix } from '../../common/base/paths.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { ensureFolder } from '../files/index.ts';
import { isBareMountPoint, recognizeFolder } from '../folders/index.ts';
import { rootOf } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import {
  askDisk,
  getMountPoint,
  pathExists,
  readVolumes,
  sameVolumeUUID,
  type Volumes,
} from '../volumes/index.ts';

/** Whether a file can return to its original path: its disk may be away, another file may have taken it. */
type RestoreTargetState = 'free' | 'taken' | 'offline';

/**
 * Recreates the folders to which files are to return, and returns the state of each original path where it is
 * known. Nothing is made where another disk is mounted now, or none: what is written there is out of sight when
 * the right one comes back.
 */
export async function prepareRestoreTargets(
  entries: readonly TrashEntry[],
): Promise<Map<string, RestoreTargetState>> {
  const targets = new Map<string, RestoreTargetState>();
  const volumes = await readVolumes();
  const folders = Map.groupBy(entries, ({ originalPath }) => path.dirname(originalPath));
  const reopening = Array.from(folders, async ([folder, files]) => {
    const isOpen = await reopen(folder, files, volumes);
    if (isOpen === undefined) return;
    for (const { originalPath } of files) targets.set(originalPath, isOpen ? 'free' : 'offline');
  });
  await Promise.all(reopening);

  const open = [...targets.keys()].filter((filePath) => targets.get(filePath) === 'free');
  await forEachConcurrent(8, open, async (filePath) => {
    const isTaken = await pathExists(filePath);
    if (isTaken === undefined) targets.delete(filePath);
    if (!isTaken) return;
    console.warn(`[trash] Restore target already exists: ${filePath}`);
    targets.set(filePath, 'taken');
  });
  return targets;
}

/** False when the folder's disk is not there, undefined when that is unknown, or the folder can't be made. */
async function reopen(folder: string, files: readonly TrashEntry[], volumes: Volumes) {
  try {
    const isThere = await isDiskThere(folder, files, volumes);
    if (!isThere) return isThere;
    await ensureFolder(folder, getMountPoint(folder));
    await recognizeFolder(folder);
    return true;
  } catch (error) {
    console.error(`[trash] Failed to make ${folder}:`, error);
    return undefined;
  }
}

/** Whether a folder, or the parent in which it can be recreated, is on the disk that it was on. */
async function isDiskThere(folder: string, files: readonly TrashEntry[], volumes: Volumes) {
  if (!(await pathExists(getMountPoint(folder)))) return false;
  const root = rootOf(folder);
  if (root?.volumeUUID) {
    const identity = volumes.getVolumeUUID(root.folderPath);
    return identity !== null && sameVolumeUUID(identity, root.volumeUUID);
  }
  const known = root?.folderPath ?? folder;
  const isThere = await pathExists(known);
  // What is missing may be on a disk that is away.
  if (isThere === false) return (await wasDeleted(known, files)) ? true : undefined;
  return isThere && !(root && (await isBareMountPoint(root)));
}

/** Where Linux makes and removes folders for disks and shares as they come and go. */
const MOUNTS = ['/media', '/mnt', '/run'];

/** Some disks note times in steps of two seconds. */
const TIME_STEP_MS = 2_000;

/**
 * Whether a missing folder was surely deleted, from the system's own disk, since these files went from it to the trash.
 * That has changed the folder above it, unlike a disk or share that is not mounted there any more.
 */
async function wasDeleted(folder: string, files: readonly TrashEntry[]): Promise<boolean> {
  const isOnSystemDisk = foldName(getMountPoint(folder)) === foldName(getMountPoint(userDataFolder()));
  if (!isOnSystemDisk || MOUNTS.some((mounts) => hasPathPrefix(folder, mounts))) return false;
  const above = path.dirname(folder);
  const isThere = await pathExists(above);
  if (isThere === false && above !== folder) return wasDeleted(above, files);
  if (!isThere) return false;
  const { mtimeMs } = await askDisk(above, () => stat(above));
  return files.every(({ deletedAt }) => mtimeMs > deletedAt - TIME_STEP_MS);
}
