import { stat } from 'node:fs/promises';
import path from 'node:path';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { foldName, hasPathPrefix } from '../../common/base/paths.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { ensureFolder } from '../files/index.ts';
import { findFolder, isFirstCard, nameOfVolume, readFolderId, recognizeFolder } from '../folders/index.ts';
import { getManagedFolderAt, rootOf } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import {
  askDisk,
  getMountPoint,
  isBareMountPoint,
  pathExists,
  sameVolumeUUID,
  type Volumes,
} from '../volumes/index.ts';
import { attempt, type Causes } from './attempt.ts';
import { isOriginUnknown } from './trashFolder.ts';

/**
 * Whether a file can return to its original path. It can't if another file has that path (`taken`), the disk is away
 * (`offline`), or another disk is mounted in its place (`otherDisk`).
 */
type RestoreTargetState = 'free' | 'taken' | 'offline' | 'otherDisk';

/**
 * Recreates the folders to which files are to return, and returns the state of each original path where it is
 * known. Nothing is made where another disk is mounted now, or none: what is written there is out of sight when
 * the right one comes back.
 */
export async function prepareRestoreTargets(
  entries: readonly TrashEntry[],
  volumes: Volumes,
  causes: Causes,
): Promise<Map<TrashEntry, RestoreTargetState>> {
  const targets = new Map<TrashEntry, RestoreTargetState>();
  // Two cards of one name can have the same folders.
  const groups = Map.groupBy(entries, ({ originalFolderPath, folderId, foreignVolume }) =>
    JSON.stringify([originalFolderPath, folderId, foreignVolume]),
  );
  const reopening = Array.from(groups.values(), (files) => {
    const latest = files.reduce((one, other) => (other.deletedAt > one.deletedAt ? other : one));
    return attempt(causes, `make ${latest.originalFolderPath}`, async () => {
      const state = await reopenFolderOf(latest, volumes);
      if (state) for (const entry of files) targets.set(entry, state);
    });
  });
  await Promise.all(reopening);

  const open = [...targets.keys()].filter((entry) => targets.get(entry) === 'free');
  await forEachConcurrent(8, open, async (entry) => {
    const isTaken = await pathExists(entry.originalPath);
    if (isTaken === undefined) targets.delete(entry);
    if (!isTaken) return;
    console.warn(`[trash] Restore target already exists: ${entry.originalPath}`);
    targets.set(entry, 'taken');
  });
  return targets;
}

/**
 * Makes sure that the folder of a file is there, and answers whether the file can return to it. Undefined when it is
 * unknown where the folder or its disk is. Fails when the folder can't be made.
 */
async function reopenFolderOf(entry: TrashEntry, volumes: Volumes): Promise<RestoreTargetState | undefined> {
  if (isOriginUnknown(entry)) return undefined;
  const { originalFolderPath: folder, folderId } = entry;
  const root = rootOf(folder)?.folderPath;
  // The file may have come from another card than the root's own. The folder's marker tells whether that card is
  // mounted here.
  const isInPlace = folderId !== null && (await readFolderId(folder)) === folderId;
  const state = isInPlace ? 'free' : await stateOfDisk(entry, volumes);
  if (state !== 'free') return state;
  if (!isInPlace && !(await recreate(folder, root))) return 'offline';
  await recognizeFolder(folder);
  return 'free';
}

/** Answers false, and makes nothing, when the root was renamed: the folder would be outside the library. */
async function recreate(folder: string, root: string | undefined): Promise<boolean> {
  const isRootThere = root !== undefined && (await pathExists(root)) === true;
  const known = root !== undefined && !isRootThere && getManagedFolderAt(root);
  if (known && (await findFolder(known.folderId, known.folderPath))) return false;
  // The library may have found the root at its new path in the meantime.
  if (rootOf(folder)?.folderPath !== root) return false;
  await ensureFolder(folder, isRootThere ? root : getMountPoint(folder));
  return true;
}

/** Answers 'free' when the file's own disk is mounted at its folder's path. Undefined when that is unknown. */
async function stateOfDisk(entry: TrashEntry, volumes: Volumes): Promise<RestoreTargetState | undefined> {
  const { originalFolderPath: folder, deletedAt } = entry;
  if (!(await pathExists(getMountPoint(folder)))) return 'offline';
  const isOwn = isOwnVolume(entry, volumes);
  if (isOwn !== undefined) return isOwn ? 'free' : volumes.getVolumeUUID(folder) ? 'otherDisk' : 'offline';
  const root = rootOf(folder);
  const known = root?.folderPath ?? folder;
  const isThere = await pathExists(known);
  // A missing folder may be on a disk that is away.
  if (isThere === false) return (await wasDeletedSince(deletedAt, known)) ? 'free' : undefined;
  if (!isThere) return undefined;
  return root && (await isBareMountPoint(root)) ? 'offline' : 'free';
}

/** Whether the file's own volume is mounted at its folder's path. Undefined when that volume is unknown. */
function isOwnVolume({ originalFolderPath: folder, foreignVolume }: TrashEntry, volumes: Volumes) {
  if (foreignVolume) return nameOfVolume(folder, volumes) === foreignVolume;
  const root = rootOf(folder);
  if (!root?.volumeUUID) return undefined;
  const identity = volumes.getVolumeUUID(root.folderPath);
  return identity !== null && sameVolumeUUID(identity, root.volumeUUID) && isFirstCard(root) !== false;
}

/** Where Linux makes and removes folders for disks and shares as they come and go. */
const MOUNTS = ['/media', '/mnt', '/run'];

/** Some disks note times in steps of two seconds. */
const TIME_STEP_MS = 2_000;

/**
 * Whether a missing folder was surely deleted since a file went from it to the trash. Deleting it has changed the time of
 * the folder above it; a disk or share that is not mounted leaves that as it was.
 */
async function wasDeletedSince(deletedAt: number, folder: string): Promise<boolean> {
  const isOnSystemDisk = foldName(getMountPoint(folder)) === foldName(getMountPoint(userDataFolder()));
  if (!isOnSystemDisk || MOUNTS.some((mounts) => hasPathPrefix(folder, mounts))) return false;
  const above = path.dirname(folder);
  const isThere = await pathExists(above);
  if (isThere === false && above !== folder) return wasDeletedSince(deletedAt, above);
  return isThere === true && (await askDisk(above, () => stat(above))).mtimeMs > deletedAt - TIME_STEP_MS;
}
