import { readdir } from 'node:fs/promises';
import { range } from 'es-toolkit';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { volumeSystem } from './system.ts';

const LIMIT_MS = 2_000;
/** A drive without an answer, mostly that of a server that is away, holds one of the few threads for file work for long. */
const PAUSE_MS = 10 * 60_000;
const drives = range(26).map((letter) => `${String.fromCharCode(65 + letter)}:\\`);
/** Until when drives that gave no answer are not asked again. */
const paused = new Map<string, number>();

/** Where volumes are mounted. Unlike `readVolumes` this starts no program, so it can be asked often. */
export async function listMountedVolumes(): Promise<string[]> {
  const { platform, volumesFolder } = volumeSystem();
  if (platform !== 'win32') return readdir(volumesFolder).catch(() => []);
  const areMounted = await Promise.all(drives.map(isMounted));
  return drives.filter((_, index) => areMounted[index]);
}

async function isMounted(drive: string): Promise<boolean> {
  if (performance.now() < (paused.get(drive) ?? 0)) return false;
  const asking = volumeSystem()
    .access(drive)
    .then(
      () => true,
      () => false,
    );
  const answer = await withTimeLimit(LIMIT_MS, asking);
  if (answer !== undefined) return answer;
  paused.set(drive, performance.now() + PAUSE_MS);
  // A disk that was only slow to wake is asked again.
  void asking.then((isThere) => isThere && paused.delete(drive));
  return false;
}
