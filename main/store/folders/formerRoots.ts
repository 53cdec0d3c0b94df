import { hasPathPrefix } from '../../../common/base/paths.ts';
import { getPersistedFolders } from './roots.ts';

/** Roots that the user has removed since the start, or that were found again at other paths. */
const formerRoots = new Set<string>();

export function noteFormerRoot(folderPath: string): void {
  formerRoots.add(folderPath);
}

/** Whether there has been a root here since the start, and is none any more: a scan of it must end. */
export function isFormerRoot(folderPath: string): boolean {
  return (
    formerRoots.has(folderPath) && !getPersistedFolders().some((folder) => folder.folderPath === folderPath)
  );
}

/**
 * Whether a file's root has been here since the start, and no root holds the file any more. Files are still being read
 * then, of which nothing may be stored under these paths.
 */
export function isUnderFormerRoot(filePath: string): boolean {
  const holdsFile = (folderPath: string) => hasPathPrefix(filePath, folderPath);
  return (
    [...formerRoots].some(holdsFile) && !getPersistedFolders().some(({ folderPath }) => holdsFile(folderPath))
  );
}
