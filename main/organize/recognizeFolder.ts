import { ensureManagedFolderForPath } from '../folders/index.ts';
import { rootOf } from '../store/index.ts';

/**
 * To be called before photos are put into a folder, or taken from it. The one that the library knows at its path may have
 * been renamed since the last scan: then what is stored for its photos is kept for them, and not given to those of this one.
 */
export async function recognizeFolder(folder: string): Promise<void> {
  const root = rootOf(folder)?.folderPath;
  if (root) await ensureManagedFolderForPath(folder, root);
}
