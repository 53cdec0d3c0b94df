/*
 * Reads rows of the file index, singly, by a list of paths or all at once. Each row passes through
 * the same normalization on its way out, so a profile that was stored without its name is
 * corrected for the reader while the table stays as it is.
 */
import { FILE_INDEX_COLUMNS, type FileIndexEntry } from '../../../common/library/fileIndex.ts';
import { normalizeFujiProfileCarrierForRuntime } from '../../../common/metadata/fujiProfile.ts';
import { statement } from '../connection.ts';
import { asList, IN_LIST } from './pathList.ts';

const everyRow = `SELECT ${FILE_INDEX_COLUMNS} FROM file_index`;
const readAll = statement<[], FileIndexEntry>(everyRow);
const readOne = statement<[filePath: string], FileIndexEntry>(`${everyRow} WHERE filePath = ?`);
const readSome = statement<[paths: string], FileIndexEntry>(`${everyRow} WHERE filePath ${IN_LIST}`);

export function getFileIndexEntry(filePath: string): FileIndexEntry | null {
  const row = readOne.get(filePath);
  return row ? normalizeFileIndexRowForRuntime(row) : null;
}

/** For a window that starts, `readPackedFiles` is faster. */
export function getAllFileIndex(): FileIndexEntry[] {
  return readAll.all().map(normalizeFileIndexRowForRuntime);
}

/**
 * Paths without a row are left out and the order is not that of `filePaths`, so match the results
 * by their filePath.
 */
export function getFileIndexBatch(filePaths: readonly string[]): FileIndexEntry[] {
  return readSome.all(asList(filePaths)).map(normalizeFileIndexRowForRuntime);
}

export function normalizeFileIndexRowForRuntime(row: FileIndexEntry): FileIndexEntry {
  return normalizeFujiProfileCarrierForRuntime(row);
}
