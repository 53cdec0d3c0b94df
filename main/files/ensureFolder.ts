import { mkdir } from 'node:fs/promises';
import path from 'node:path';

/** Makes a folder that the user has chosen, if it is missing. Windows refuses to "make" the root of a drive. */
export async function ensureFolder(folder: string): Promise<void> {
  if (path.dirname(folder) !== folder) await mkdir(folder, { recursive: true });
}
