const isSeparator = (character: string | undefined) => character === '/' || character === '\\';

/**
 * Whether a path is the folder itself or lies in it, at any depth. Paths are compared literally, letter case
 * included. A folder may end with its separator, as the root of a drive does.
 */
export function isAtOrUnder(path: string, folder: string): boolean {
  if (!path.startsWith(folder)) return false;
  return path.length === folder.length || isSeparator(folder.at(-1)) || isSeparator(path[folder.length]);
}
