import { isAtOrUnder } from '../../../common/paths.ts';

/** Tells what belongs to a folder: all that lies in it, and itself, but for the other root folders inside it. */
export function belongsTo(folder: string, rootFolders: readonly string[]): (path: string) => boolean {
  const inner = rootFolders.filter((root) => root !== folder && isAtOrUnder(root, folder));
  return (path) => isAtOrUnder(path, folder) && !inner.some((root) => isAtOrUnder(path, root));
}
