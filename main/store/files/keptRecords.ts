import { withTrailingSeparator } from '../../withTrailingSeparator.ts';
import { statement } from '../connection.ts';
import { moveRecords, OWNER_COLUMNS } from '../folders/move.ts';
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
const keptIn = statement<
  [{ inside: string; to: string; ofListed: 0 | 1 }],
  { filePath: string; newPath: string }
>(`
  SELECT filePath, @to || substr(filePath, length(@inside) + 1) AS newPath FROM (${recordsIn.join(' UNION ')})
  WHERE @ofListed OR filePath NOT IN (SELECT filePath FROM files)`);
const isListed = statement<[filePath: string], 1>('SELECT 1 FROM files WHERE filePath = ?');
const isAnother = statement<[{ filePath: string; newPath: string }], 1>(`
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
 * Moves the records kept for unlisted files directly in a folder to the folder's new path. With `ofListed`, the records
 * of listed files move too, for a folder whose listing could not move. Files that are `staying` keep theirs. A photo
 * that is listed at the new path gets records only if it has no marks of its own, and was not taken at another time.
 * Answers the photos listed there that have got records.
 */
export function moveKeptRecords(
  oldFolder: string,
  newFolder: string,
  ofListed: boolean,
  staying: ReadonlySet<string> = new Set(),
): string[] {
  const inside = withTrailingSeparator(oldFolder);
  const to = withTrailingSeparator(newFolder);
  const kept = keptIn
    .all({ inside, to, ofListed: ofListed ? 1 : 0 })
    .filter(({ filePath }) => !staying.has(filePath));
  const listed = new Set(kept.map(({ newPath }) => newPath).filter((newPath) => isListed.get(newPath)));
  const moving = kept.filter(
    (file) => !listed.has(file.newPath) || (!isMarked(file.newPath) && !isAnother.get(file)),
  );
  const newPaths = new Map(moving.map(({ filePath, newPath }) => [filePath, newPath]));
  moveRecords(newPaths, null, new Map([[oldFolder, newFolder]]));
  // Some of these photos may not have moved with the folder, so they are looked for elsewhere again.
  seekAgain.run(asList([...newPaths.values()]));
  return moving.map(({ newPath }) => newPath).filter((newPath) => listed.has(newPath));
}
