import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileStore } from './fileStore.ts';

/** The list and its index once only some files are kept. */
export function listing(
  { files, filePathIndex }: FileStore,
  isKept: (file: FileEntry) => boolean,
): Pick<FileStore, 'files' | 'filePathIndex'> {
  const kept = files.filter(isKept);
  return kept.length === files.length ? { files, filePathIndex } : listed(kept);
}

export function listed(files: readonly FileEntry[]): Pick<FileStore, 'files' | 'filePathIndex'> {
  return { files, filePathIndex: new Set(files.map(({ filePath }) => filePath)) };
}
