import path from 'node:path';
import { inTransaction, statement } from '../connection.ts';
import { DIRECTLY_INSIDE, type SeenFile } from './folderContents.ts';
import { isMarkedOrHasLutSql } from './marks.ts';
import { asList, IN_LIST } from './pathList.ts';

// Most of what the user has done with a photo is kept when the photo is gone: it may come back, or turn up elsewhere.
// The table `missing_files` holds the values by which the photo is then recognized. Its columns are explained in
// `schema.ts`.

/**
 * SQL for a file's name with accents written in one way. Names without accents are left as they are, since 100,000
 * calls of `normalized` take 40 ms.
 */
export const SPELLING = 'iif(length(fileName) = octet_length(fileName), fileName, normalized(fileName))';

const note = statement<[paths: string]>(`
  INSERT OR REPLACE INTO missing_files (filePath, name, fileSize, mtime)
  SELECT filePath, ${SPELLING}, fileSize, mtime FROM files
  WHERE filePath ${IN_LIST} AND ${isMarkedOrHasLutSql('files.filePath')}`);
const readSome = statement<[paths: string], SeenFile>(
  `SELECT filePath, fileSize, mtime FROM missing_files
   WHERE filePath ${IN_LIST} AND filePath NOT IN (SELECT filePath FROM files)`,
);
const addHeirs = statement<[paths: string]>(`UPDATE missing_files SET hasHeir = 1 WHERE filePath ${IN_LIST}`);
const remove = statement<[paths: string]>(`DELETE FROM missing_files WHERE filePath ${IN_LIST}`);

/**
 * Notes which marked files are missing. Call this before the files leave the listing, and before their marks are moved.
 */
export function noteMissingFiles(filePaths: readonly string[]): void {
  note.run(asList(filePaths));
}

/** The marked photos that are missing at these paths, as they were last listed. */
export const getMissingFiles = (filePaths: readonly string[]): SeenFile[] => readSome.all(asList(filePaths));

/**
 * The other paths at which a file of the same size and time was last seen: in the same folder, or anywhere if it is a
 * missing photo. One that was found again doesn't count, since its copy here may come from a backup.
 */
export const getPathsSeenElsewhere = ({ filePath, fileSize, mtime }: SeenFile): string[] =>
  seenElsewhere
    .all({
      filePath,
      fileSize,
      mtime,
      inside: filePath.slice(0, -path.basename(filePath).length),
    })
    .map((seen) => seen.filePath);
const seenElsewhere = statement<[SeenFile & { inside: string }], { filePath: string }>(`
  SELECT filePath FROM (
    SELECT filePath, fileSize, mtime FROM files WHERE ${DIRECTLY_INSIDE}
    UNION ALL SELECT filePath, fileSize, mtime FROM missing_files WHERE NOT hasHeir)
  WHERE fileSize = @fileSize AND mtime = @mtime AND filePath <> @filePath`);

/** Call this when copies have taken over the marks and edits of these files. */
export const noteHeirs = (filePaths: readonly string[]) => void addHeirs.run(asList(filePaths));

/** Call this when files are listed again at these paths. */
export const forgetMissing = (filePaths: readonly string[]) => void remove.run(asList(filePaths));

/** Listed files among these that may be missing photos, but of which nothing was read yet. */
export const getUnreadLookalikes = (filePaths: readonly string[]): string[] =>
  unreadLookalikes.all(asList(filePaths)).map(({ filePath }) => filePath);
const unreadLookalikes = statement<[paths: string], { filePath: string }>(`
  SELECT filePath FROM files WHERE filePath ${IN_LIST}
  AND NOT EXISTS (
    SELECT 1 FROM file_index AS seen WHERE seen.filePath = files.filePath AND creationTime IS NOT NULL)
  AND (EXISTS (SELECT 1 FROM missing_files AS gone WHERE gone.fileSize = files.fileSize AND gone.mtime = files.mtime)
    OR EXISTS (SELECT 1 FROM missing_files AS gone WHERE gone.fileSize = files.fileSize AND name = ${SPELLING}))`);

const newlyMissing = statement<[]>('SELECT 1 FROM missing_files WHERE isSought = 0 LIMIT 1');
const lookalikes = statement<[], { filePath: string }>(`
  WITH missing AS MATERIALIZED (SELECT name, fileSize, mtime FROM missing_files WHERE isSought = 0)
  SELECT filePath FROM files
  WHERE (fileSize, mtime) IN (SELECT fileSize, mtime FROM missing)
    OR (fileSize, ${SPELLING}) IN (SELECT fileSize, name FROM missing)`);
const forgetListed = statement<[]>(
  'DELETE FROM missing_files WHERE isSought = 0 AND filePath IN (SELECT filePath FROM files)',
);
const noteSought = statement<[]>('UPDATE missing_files SET isSought = 1 WHERE isSought = 0');

/**
 * Answers listed files that may be missing photos at new paths. They are compared with photos that have gone missing
 * since the last call, or that were not in their folder when it was found again.
 */
export function takeLookalikes(): string[] {
  return inTransaction(() => {
    forgetListed.run();
    if (!newlyMissing.get()) return [];
    const found = lookalikes.all().map(({ filePath }) => filePath);
    noteSought.run();
    return found;
  });
}
