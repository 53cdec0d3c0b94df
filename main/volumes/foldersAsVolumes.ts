import { readFileSync, statSync } from 'node:fs';
import path from 'node:path';
import { getMountPoint } from './mountPoint.ts';
import { realSystem, type VolumeSystem } from './system.ts';

/** Holds the identity of a pretended volume: hexadecimal digits and hyphens. */
const IDENTITY_FILE = '.volume-uuid';

/**
 * A Mac whose volumes are the folders in `volumesFolder`, for tests on any system. To eject a card, move its folder
 * out; to mount it again under another name, move it back under that name; to swap cards, move another one to its
 * path. Each has its identity in the file `.volume-uuid`; without that file it is a volume that cannot be
 * identified.
 */
export function foldersAsVolumes(volumesFolder: string): VolumeSystem {
  return {
    ...realSystem,
    platform: 'darwin',
    volumesFolder,
    run: async (_diskutil, [_info, mountPoint = '']) =>
      `Volume UUID: ${readFileSync(path.join(mountPoint, IDENTITY_FILE), 'utf8')}`,
    isMounted: async () => true,
    // The folder's own number travels with it, as a device's number stays with the card while it is mounted.
    deviceOf(folderPath) {
      realSystem.deviceOf(folderPath);
      return statSync(getMountPoint(folderPath), { bigint: true }).ino;
    },
  };
}
