/** The root of a drive goes by its whole path. */
export function folderName(path: string): string {
  return path.split(/[/\\]/).at(-1) || path;
}

/** Where a folder lies, for telling it from others of the same name: the two folders above it. */
export function parentPath(path: string): string {
  return path.split(/[/\\]/).slice(0, -1).slice(-2).join('/');
}
