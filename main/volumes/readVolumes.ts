import { readMacVolumes } from './macVolumes.ts';
import { volumeSystem } from './system.ts';
import type { Volumes } from './volumes.ts';
import { readWindowsVolumes } from './windowsVolumes.ts';

const unidentified: Volumes = {
  haveIdentities: false,
  getVolumeUUID: () => null,
  findMountPointByUUID: () => null,
};

/**
 * One look at all volumes. It runs tools of the system, which can take some seconds: look once for all folders of a
 * check, and only when one of them needs it.
 */
export async function readVolumes(): Promise<Volumes> {
  const system = volumeSystem();
  if (system.platform === 'darwin') return readMacVolumes(system);
  if (system.platform === 'win32') return readWindowsVolumes(system);
  return unidentified;
}
