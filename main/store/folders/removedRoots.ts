import { isAtOrUnder } from '../../../common/paths.ts';
import { getPersistedFolders } from './roots.ts';

const removedRoots = new Set<string>();

export function noteRemovedRoot(folderPath: string): void {
  removedRoots.add(folderPath);
}

/** Whether the user has removed a root since the start, and not added it again. */
export function isRemovedRoot(folderPath: string): boolean {
  return (
    removedRoots.has(folderPath) && !getPersistedFolders().some((folder) => folder.folderPath === folderPath)
  );
}

/**
 * Whether the user has removed a file's root since the start, and no other one holds the file. Files are still being
 * read then, of which nothing may be stored any more.
 */
export function isOfRemovedRoot(filePath: string): boolean {
  const holdsFile = (folderPath: string) => isAtOrUnder(filePath, folderPath);
  return (
    [...removedRoots].some(holdsFile) &&
    !getPersistedFolders().some(({ folderPath }) => holdsFile(folderPath))
  );
}
