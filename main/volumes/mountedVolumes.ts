import { readdir } from 'node:fs/promises';
import { range } from 'es-toolkit';
import { pathExists } from './pathExists.ts';
import { readDirectoryDeviceId, volumeSystem } from './system.ts';

const drives = range(26).map((letter) => `${String.fromCharCode(65 + letter)}:\\`);

/**
 * Names the volumes that are mounted, to be compared with those of another moment. Unlike `readVolumes` this starts no
 * program, so it can be asked often.
 */
export async function listMountedVolumes(): Promise<string[]> {
  const { platform, volumesFolder } = volumeSystem();
  if (platform !== 'win32') return readdir(volumesFolder).catch(() => []);
  const areMounted = await Promise.all(drives.map((drive) => pathExists(drive)));
  const mounted = drives.filter((_, index) => areMounted[index]);
  // Between two moments, one disk can take the letter of another.
  return mounted.map((drive) => `${drive} ${readDirectoryDeviceId(drive)}`);
}
