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

export function indexFiles(files: readonly FileEntry[]): Pick<FileStore, 'files' | 'filePathIndex'> {
  return { files, filePathIndex: new Set(files.map(({ filePath }) => filePath)) };
}
