import { readdir } from 'node:fs/promises';
import { range } from 'es-toolkit';
import { pathExists } from './pathExists.ts';
import { volumeSystem } from './system.ts';

const drives = range(26).map((letter) => `${String.fromCharCode(65 + letter)}:\\`);

/** Where volumes are mounted. Unlike `readVolumes` this starts no program, so it can be asked often. */
export async function listMountedVolumes(): Promise<string[]> {
  const { platform, volumesFolder } = volumeSystem();
  if (platform !== 'win32') return readdir(volumesFolder).catch(() => []);
  const areMounted = await Promise.all(drives.map((drive) => pathExists(drive)));
  return drives.filter((_, index) => areMounted[index]);
}
