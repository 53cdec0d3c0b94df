const isSeparator = (character: string | undefined) => character === '/' || character === '\\';

/**
 * Whether a path is the folder itself or lies in it, at any depth. Paths are compared literally, letter case
 * included. A folder may end with its separator, as the root of a drive does.
 */
export function hasPathPrefix(path: string, folder: string): boolean {
  if (!path.startsWith(folder)) return false;
  return path.length === folder.length || isSeparator(folder.at(-1)) || isSeparator(path[folder.length]);
}

/** A test for the paths that belong to a folder: itself and all below it, except other root folders inside it. */
export function belongsTo(folder: string, rootFolders: readonly string[]): (path: string) => boolean {
  const inner = rootFolders.filter((root) => root !== folder && hasPathPrefix(root, folder));
  return (path) => hasPathPrefix(path, folder) && !inner.some((root) => hasPathPrefix(path, root));
}

/** Where a file or folder lies, without the separator at the end. Empty at the very top, and for a name alone. */
export const folderOf = (path: string) =>
  path.slice(0, Math.max(0, path.lastIndexOf('/'), path.lastIndexOf('\\')));

/** The name of a file or folder. The root of a drive goes by its whole path. */
export const nameOf = (path: string) => path.split(/[/\\]/).at(-1) || path;

/** A name as many disks compare it: without regard to letter case or Unicode normalisation. */
export const foldName = (name: string) => name.normalize().toLowerCase();
