import path from 'node:path';
import { hasPathPrefix } from '../../../common/base/paths.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { getPersistedFolders } from './roots.ts';

/**
 * Whether a file is for pages to see: it lies under one of the root folders, or in the user-data folder, which holds the
 * trash and the pictures that we make.
 */
export function isLibraryPath(filePath: string): boolean {
  const resolved = path.resolve(filePath);
  // Thumbnails are asked about most often, so their folder is compared first.
  return (
    hasPathPrefix(resolved, userDataFolder()) ||
    getPersistedFolders().some(({ folderPath }) => hasPathPrefix(resolved, folderPath))
  );
}
