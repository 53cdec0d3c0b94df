import { withTrailingSeparator } from '../../withTrailingSeparator.ts';
import { statement } from '../connection.ts';
import { moveRecords, OWNER_COLUMNS } from '../folders/move.ts';
import { getFileFolderPath } from '../folders/roots.ts';
import { DIRECTLY_INSIDE } from './folderContents.ts';
import { isMarkedSql } from './marks.ts';
import { asList, IN_LIST } from './pathList.ts';

// A file that is gone leaves the listing only: most of what is stored for it is kept, in case it comes back.

const isIn = OWNER_COLUMNS.map(([table, column]) => `value IN (SELECT ${column} FROM ${table})`);
const withRecords = statement<[paths: string], { filePath: string }>(
  `SELECT value AS filePath FROM json_each(?) WHERE ${isIn.join(' OR ')}`,
);

const recordsIn = OWNER_COLUMNS.map(
  ([table, column]) => `SELECT ${column} AS filePath FROM ${table} WHERE ${DIRECTLY_INSIDE}`,
);
interface KeptFile {
  filePath: string;
  newPath: string;
}
const keptIn = statement<[{ inside: string; to: string }], KeptFile>(`
  SELECT filePath, @to || substr(filePath, length(@inside) + 1) AS newPath FROM (${recordsIn.join(' UNION ')})`);
const isAnother = statement<[KeptFile], 1>(`
  SELECT 1 FROM file_index AS kept JOIN file_index AS listed
  WHERE kept.filePath = @filePath AND listed.filePath = @newPath
  AND substr(kept.creationTime, 1, 19) <> substr(listed.creationTime, 1, 19)`);
const seekAgain = statement<[paths: string]>(
  `UPDATE missing_files SET isSought = 0 WHERE filePath ${IN_LIST}`,
);

/** Answers those of the files for which something is stored besides their listing. */
export function getPathsWithRecords(filePaths: readonly string[]): string[] {
  return withRecords.all(asList(filePaths)).map(({ filePath }) => filePath);
}

const marksOf = statement<[{ filePath: string }]>(`SELECT 1 WHERE ${isMarkedSql('@filePath')}`);

/** Whether something is stored that the user has done with the photo of this path. */
export const isMarked = (filePath: string): boolean => marksOf.get({ filePath }) !== undefined;

/**
 * Moves what is stored for the files directly in a folder to the folder's new path, except for their listing. Files that
 * are `staying` keep theirs. A photo that is listed at the new path gets records only if it has no marks of its own, and
 * was not taken at another time. Answers the photos listed there that have got records.
 */
export function moveKeptRecords(
  oldFolder: string,
  newFolder: string,
  staying: ReadonlySet<string> = new Set(),
): string[] {
  const inside = withTrailingSeparator(oldFolder);
  const to = withTrailingSeparator(newFolder);
  const isListed = (filePath: string) => getFileFolderPath(filePath) !== null;
  const isFree = (file: KeptFile) =>
    !isListed(file.newPath) || (!isMarked(file.newPath) && !isAnother.get(file));
  const moving = keptIn.all({ inside, to }).filter((file) => !staying.has(file.filePath) && isFree(file));
  const newPaths = new Map(moving.map(({ filePath, newPath }) => [filePath, newPath]));
  moveRecords(newPaths, null, new Map([[oldFolder, newFolder]]));
  // Some of these photos may not have moved with the folder, so they are looked for elsewhere again.
  seekAgain.run(asList([...newPaths.values()]));
  return [...newPaths.values()].filter(isListed);
}
