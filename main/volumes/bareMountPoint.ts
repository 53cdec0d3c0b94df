import { readdir, stat } from 'node:fs/promises';
import type { PersistedFolder } from '../../common/library/folders.ts';
import { askDisk } from './askDisk.ts';
import { volumeSystem } from './system.ts';

/** Some disks note times in steps of two seconds. */
const TIME_STEP_MS = 2_000;

/**
 * Whether a root is only the folder over which its disk is mounted at other times. A Mac knows that of its disks and
 * shares. Mostly, such a folder is empty, and was last changed before it became a root; one that the user has emptied
 * was changed later. A folder that can't be read counts as bare.
 */
export async function isBareMountPoint({ folderPath, addedAt }: PersistedFolder): Promise<boolean> {
  const system = volumeSystem();
  const isBare = async () =>
    (system.platform === 'darwin' && !(await system.isMounted(folderPath))) ||
    ((await readdir(folderPath)).length === 0 && (await stat(folderPath)).mtimeMs < addedAt - TIME_STEP_MS);
  return askDisk(folderPath, isBare).catch(() => true);
}
