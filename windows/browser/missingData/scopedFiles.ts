import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';

/** The files within reach that lie in one of the folders; without folders, all of them. */
export function scopedFiles(files: readonly FileEntry[], folders: readonly string[]): FileEntry[] {
  return files.filter(
    ({ filePath, isOffline }) =>
      !isOffline && (folders.length === 0 || folders.some((folder) => hasPathPrefix(filePath, folder))),
  );
}
