import { hasPathPrefix } from '../../../common/base/paths.ts';

/** Whether a path lies below the folder, at any depth. The folder itself does not. */
export function isFileInFolder(path: string, folder: string): boolean {
  return path.length > folder.length && hasPathPrefix(path, folder);
}

/** The innermost of the folders that hold a file, or are it. */
export function findRootFolder(path: string, folders: readonly string[]): string | null {
  let root: string | null = null;
  for (const folder of folders)
    if (hasPathPrefix(path, folder) && folder.length > (root?.length ?? -1)) root = folder;
  return root;
}
