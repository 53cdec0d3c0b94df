import { lazily } from '../../../common/base/lazily.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { indexesByPath } from '../list/index.ts';
import type { FileStore } from './fileStore.ts';

/** Filters the file list and rebuilds its path index; returns the same ones when all files are kept. */
export function filterIndexedFiles(
  { files, filePathIndex }: FileStore,
  isKept: (file: FileEntry) => boolean,
): Pick<FileStore, 'files' | 'filePathIndex'> {
  const kept = files.filter(isKept);
  return kept.length === files.length ? { files, filePathIndex } : indexFiles(kept);
}

/** Tells which files are listed, and where in the list. */
export type FilePathIndex = Pick<Map<string, number>, 'has' | 'get' | 'set'>;

/** The index is made when it is first asked, since a start has more urgent work. */
export function indexFiles(files: readonly FileEntry[]): Pick<FileStore, 'files' | 'filePathIndex'> {
  const index = lazily(() => indexesByPath(files));
  return {
    files,
    filePathIndex: {
      has: (filePath) => index().has(filePath),
      get: (filePath) => index().get(filePath),
      set: (filePath, position) => index().set(filePath, position),
    },
  };
}
