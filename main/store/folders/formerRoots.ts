import { hasPathPrefix } from '../../../common/base/paths.ts';
import { getPersistedFolders } from './roots.ts';

/** Roots that the user has removed since the start, or that were found again at other paths. */
const formerRoots = new Set<string>();

export function noteFormerRoot(folderPath: string): void {
  formerRoots.add(folderPath);
}

/** Roots whose removal has begun. They stay stored until the copies of their photos have taken over marks and edits. */
const leavingRoots = new Set<string>();

export function noteLeavingRoot(folderPath: string): void {
  leavingRoots.add(folderPath);
}

/** Call this when the removal is over, or when the user has added the root again meanwhile, which ends it. */
export function forgetLeavingRoot(folderPath: string): void {
  leavingRoots.delete(folderPath);
}

/**
 * Whether a root was removed or has moved away from this path since the start, or is just being removed. A scan of it
 * must then end.
 */
export function isFormerRoot(folderPath: string): boolean {
  return (
    leavingRoots.has(folderPath) ||
    (formerRoots.has(folderPath) && !getPersistedFolders().some((folder) => folder.folderPath === folderPath))
  );
}

/**
 * Whether a file was in a root that was removed or has moved since the start, and is in no other root. Its thumbnail
 * may still be in the making, and must not be stored under this path.
 */
export function isUnderFormerRoot(filePath: string): boolean {
  const holdsFile = (folderPath: string) => hasPathPrefix(filePath, folderPath);
  return (
    [...formerRoots].some(holdsFile) && !getPersistedFolders().some(({ folderPath }) => holdsFile(folderPath))
  );
}
