import { mkdir, stat } from 'node:fs/promises';
import path from 'node:path';

const isFolder = (folder: string) =>
  stat(folder).then(
    (status) => status.isDirectory(),
    () => false,
  );

/**
 * Makes a folder that the user has chosen, if it is missing. Not by Node's recursive `mkdir`, which tries for ever where
 * the system finds no such place though the parent is there, as below /proc.
 */
export async function ensureFolder(folder: string): Promise<void> {
  const parent = path.dirname(folder);
  // Windows refuses to "make" the root of a drive.
  if (parent === folder || (await isFolder(folder))) return;
  await ensureFolder(parent);
  try {
    await mkdir(folder);
  } catch (error) {
    // Another export may have made it meanwhile.
    if (!(await isFolder(folder))) throw error;
  }
}
