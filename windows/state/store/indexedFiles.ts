import { lazily } from '../../../common/base/lazily.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileStore } from './fileStore.ts';

/** Filters the file list and rebuilds its path index; returns the same ones when all files are kept. */
export function filterIndexedFiles(
  { files, filePathIndex }: FileStore,
  isKept: (file: FileEntry) => boolean,
): Pick<FileStore, 'files' | 'filePathIndex'> {
  const kept = files.filter(isKept);
  return kept.length === files.length ? { files, filePathIndex } : indexFiles(kept);
}

/** Tells which files are listed. */
export type FilePathIndex = Pick<Set<string>, 'has' | 'add'>;

/** The index is made when it is first asked, since a start has more urgent work. */
export function indexFiles(files: readonly FileEntry[]): Pick<FileStore, 'files' | 'filePathIndex'> {
  const index = lazily(() => new Set(files.map(({ filePath }) => filePath)));
  return {
    files,
    filePathIndex: { has: (filePath) => index().has(filePath), add: (filePath) => index().add(filePath) },
  };
}
