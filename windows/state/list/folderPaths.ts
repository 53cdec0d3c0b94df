import { isAtOrUnder } from '../../../common/paths.ts';

/** Whether a path lies below the folder, at any depth. The folder itself does not. */
export function isFileInFolder(path: string, folder: string): boolean {
  return path.length > folder.length && isAtOrUnder(path, folder);
}

/** The innermost of the folders that hold a file, or are it. */
export function findRootFolder(path: string, folders: readonly string[]): string | null {
  let root: string | null = null;
  for (const folder of folders)
    if (isAtOrUnder(path, folder) && folder.length > (root?.length ?? -1)) root = folder;
  return root;
}

/** Finds the root folders of many files. Those of one directory are looked for once. */
export function rootFolderFinder(folders: readonly string[]): (filePath: string) => string | null {
  const roots = new Map<string, string | null>();
  return (filePath) => {
    const directory = filePath.slice(0, lastSeparator(filePath) + 1);
    const known = roots.get(directory);
    if (known !== undefined) return known;
    const root = findRootFolder(directory, folders);
    roots.set(directory, root);
    return root;
  };
}

/** Without its last separator; empty for a name alone. */
export function parentFolder(path: string): string {
  return path.slice(0, Math.max(0, lastSeparator(path)));
}

function lastSeparator(path: string): number {
  return Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\'));
}
