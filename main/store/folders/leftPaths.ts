import { LruCache } from '../../../common/base/lruCache.ts';
import { getFileFolderPath } from './roots.ts';

const MAX_PATHS = 10_000;

/** By the paths that photos have left in this run. */
const newPaths = new LruCache<string>(() => MAX_PATHS);

export function noteLeftPaths(moved: ReadonlyMap<string, string>): void {
  for (const [oldPath, newPath] of moved) {
    newPaths.set(oldPath, newPath);
    newPaths.delete(newPath);
  }
}

/**
 * Where the records are of a photo that an editor still knows by a path which it has left. Stored under that, the edit
 * would go to the next photo of the name.
 */
export function pathOfRecords(filePath: string): string {
  const newPath = getFileFolderPath(filePath) === null ? newPaths.get(filePath) : undefined;
  return newPath === undefined ? filePath : pathOfRecords(newPath);
}
