import { realpath } from 'node:fs/promises';
import path from 'node:path';
import { hasPathPrefix } from '../../common/base/paths.ts';
import type { PersistedFolder } from '../../common/library/folders.ts';
import { rootOf } from '../store/index.ts';
import {
  askDisk,
  getMountPoint,
  isBareMountPoint,
  readDirectoryDeviceId,
  readVolumes,
  SilentDisk,
  sameVolumeUUID,
} from '../volumes/index.ts';
import { ensureFolder } from './ensureFolder.ts';

/** Where the disk of each output folder was mounted when the folder was last looked at. */
const mountPoints = new Map<string, string>();

/**
 * Makes a folder for exported files. Fails when its disk has been pulled since the first of them, or when it lies in the
 * library on a disk that is away: a folder made below its mount point would then be taken for the library's.
 */
export async function openOutputFolder(folder: string): Promise<void> {
  const root = rootOf(folder);
  if (root && (await isBareMountPoint(root)) && !(await isOnOwnVolume(root))) throw diskIsGone(folder);
  await assertDiskIsThere(folder);
  await ensureFolder(folder, getMountPoint(folder));
}

/** Whether a root that is empty or missing lies on its own volume: then the user has emptied or deleted it. */
async function isOnOwnVolume({ folderPath, volumeUUID }: PersistedFolder): Promise<boolean> {
  const identity = volumeUUID && (await readVolumes()).getVolumeUUID(folderPath);
  return Boolean(volumeUUID && identity && sameVolumeUUID(volumeUUID, identity));
}

/** Writes into an output folder, and fails unless its disk was there before and after. */
export async function onItsDisk(folder: string, write: () => Promise<void>): Promise<void> {
  await assertDiskIsThere(folder);
  await write();
  await assertDiskIsThere(folder);
}

/**
 * Fails when the disk of an output folder has been pulled since the first call. On Linux, the empty mount point is then
 * an ordinary folder of the disk around it: what is written there is out of sight when the disk is back. Mount points
 * are compared, since a disk that is back may have another number.
 */
export async function assertDiskIsThere(folder: string): Promise<void> {
  const mountPoint = topFolderOnDisk(await nearestFolder(folder));
  const before = mountPoints.get(folder);
  if (before !== undefined && before !== mountPoint && hasPathPrefix(before, mountPoint))
    throw diskIsGone(folder);
  mountPoints.set(folder, mountPoint);
}

/** Worded like an error of the system, for which windows have a text. */
const diskIsGone = (folder: string) => new Error(`ENODEV: the disk is gone, open '${folder}'`);

/**
 * The path of a folder without links. For a folder that is still to be made, the nearest one above it that is there.
 */
async function nearestFolder(folder: string): Promise<string> {
  try {
    return await askDisk(folder, () => realpath(folder));
  } catch (error) {
    const above = path.dirname(folder);
    if (error instanceof SilentDisk) throw error;
    return above === folder ? folder : nearestFolder(above);
  }
}

function topFolderOnDisk(folder: string): string {
  const above = path.dirname(folder);
  return readDirectoryDeviceId(above) === readDirectoryDeviceId(folder) && above !== folder
    ? topFolderOnDisk(above)
    : folder;
}
