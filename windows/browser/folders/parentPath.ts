/** Where a folder lies, for telling it from others of the same name: the two folders above it. */
export function parentPath(path: string): string {
  return path.split(/[/\\]/).slice(0, -1).slice(-2).join('/');
}
