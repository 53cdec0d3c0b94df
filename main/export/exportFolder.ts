import path from 'node:path';
import { ensureFolder } from '../files/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { getMountPoint, pathExists, readDirectoryDeviceId, WAKE_LIMIT_MS } from '../volumes/index.ts';

/** On which devices the folders were when something was last exported to them. */
const devices = new Map<string, string | null>();

/**
 * Makes the folder of an export, but not on the system's disk when it was on another. Linux takes the place of a pulled
 * disk for an ordinary folder, and what is written there is out of sight when the disk is back.
 */
export async function openExportFolder(folder: string): Promise<void> {
  const before = devices.get(folder);
  // Asked first, as a share that sleeps would hold up the whole application below.
  await pathExists(folder, WAKE_LIMIT_MS);
  const device = nearestDevice(folder);
  const ownDisks = ['/', userDataFolder()].map(readDirectoryDeviceId);
  if (before !== undefined && before !== device && ownDisks.includes(device))
    // In the system's form, for which windows have a text.
    throw new Error(`ENODEV: the disk is gone, open '${folder}'`);
  await ensureFolder(folder, getMountPoint(folder));
  devices.set(folder, device);
}

/** Of a folder that is still to be made, the device of the nearest that is there. */
function nearestDevice(folder: string): string | null {
  const above = path.dirname(folder);
  return readDirectoryDeviceId(folder) ?? (above === folder ? null : nearestDevice(above));
}
