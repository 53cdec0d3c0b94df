import { realpath } from 'node:fs/promises';
import path from 'node:path';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { askDisk, getMountPoint, readDirectoryDeviceId, SilentDisk } from '../volumes/index.ts';
import { ensureFolder } from './ensureFolder.ts';

/** Where the disk of each output folder was mounted when the folder was last looked at. */
const mountPoints = new Map<string, string>();

/** Makes a folder into which files are handed out, one after the other, unless its disk has been pulled meanwhile. */
export async function openOutputFolder(folder: string): Promise<void> {
  await assertDiskIsThere(folder);
  await ensureFolder(folder, getMountPoint(folder));
}

/** Writes into an output folder, and fails unless its disk was there before and after. */
export async function onItsDisk(folder: string, write: () => Promise<void>): Promise<void> {
  await assertDiskIsThere(folder);
  await write();
  await assertDiskIsThere(folder);
}

/**
 * Fails when the disk of an output folder has been pulled since the first call. Linux takes its place for an ordinary
 * folder of the disk around it, and what is written there is out of sight when the disk is back. That may then have
 * another number.
 */
export async function assertDiskIsThere(folder: string): Promise<void> {
  const mountPoint = topFolderOnDisk(await nearestFolder(folder));
  const before = mountPoints.get(folder);
  if (before !== undefined && before !== mountPoint && hasPathPrefix(before, mountPoint))
    // In the system's form, for which windows have a text.
    throw new Error(`ENODEV: the disk is gone, open '${folder}'`);
  mountPoints.set(folder, mountPoint);
}

/** Without links. Of a folder that is still to be made, the nearest above it that is there. */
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
