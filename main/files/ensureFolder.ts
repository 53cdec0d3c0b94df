import { mkdir, open } from 'node:fs/promises';
import path from 'node:path';
import { hasErrorCode } from '../../common/base/errors.ts';
import { exists } from './fileStatus.ts';

/**
 * Makes a folder with its parents, so that they survive a power cut. `root` itself is never made: when its disk has just
 * been pulled, a folder of that name on the system's disk would be taken for it from then on.
 *
 * Not by Node's recursive `mkdir`, which tries for ever where the system finds no such place though the parent is there,
 * as below /proc.
 */
export async function ensureFolder(folder: string, root?: string): Promise<void> {
  if (folder === root || (await exists(folder))) return;
  const parent = path.dirname(folder);
  if (parent !== folder) await ensureFolder(parent, root);
  try {
    await mkdir(folder);
  } catch (error) {
    // The folder may have been made for another file meanwhile.
    if (!hasErrorCode(error, 'EEXIST')) throw error;
  }
  await flushFolder(parent);
}

/** Writes the names in a folder through to the disk. Windows and some shares offer no way to do that. */
export async function flushFolder(folder: string): Promise<void> {
  try {
    await using handle = await open(folder);
    await handle.sync();
  } catch (error) {
    if (!hasErrorCode(error, 'EPERM', 'EACCES', 'EISDIR', 'EINVAL', 'ENOTSUP', 'ENOSYS', 'EBADF'))
      throw error;
  }
}
