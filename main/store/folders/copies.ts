import { inTransaction, statement } from '../connection.ts';
import { isMarkedOrHasLutSql } from '../files/marks.ts';
import { noteHeirs, SPELLING } from '../files/missingFiles.ts';
import { asList } from '../files/pathList.ts';
import { pathOfRecords } from './leftPaths.ts';
import { describe, FOLDERS, IS_COPY, nameIn } from './proofs.ts';
import { findOwnMarks, takeOverMarks } from './takeOver.ts';

// Photographers copy their photos to a new disk, and remove the old one from the library. What they have done with the
// photos is stored for the old files. So the library looks for the copies, and gives it to them.

/** The paths of copies, by the paths of their originals. */
export type Copies = ReadonlyMap<string, string>;

export interface Pair {
  filePath: string;
  copyPath: string;
  /** Pairs with a lower one are chosen first. */
  rank: number;
}

/**
 * SQL for the rank of a copy. Copies of the same name come first. What is kept for a missing photo that was found again
 * comes last, since the photo may have got newer marks where it is now.
 */
const RANK = `
  (gone.name <> copy.name) + 2 * (gone.filePath IN (SELECT filePath FROM missing_files WHERE hasHeir)) AS rank`;

/**
 * SQL for the marked ones of the files that are leaving, and for all that could be copies of these. Some of those that
 * are leaving may be gone already.
 */
const candidates = (areStaying = 'TRUE') => `
  folder AS MATERIALIZED (${FOLDERS}),
  leaving AS MATERIALIZED (
    SELECT *, ${SPELLING} AS name FROM (
      SELECT value AS filePath, ifnull(fileName, ${nameIn('value')}) AS fileName,
        ifnull(files.fileSize, cache.fileSize) AS fileSize, ifnull(files.mtime, cache.mtime) AS mtime
      FROM json_each(@filePaths) LEFT JOIN files ON files.filePath = value
      LEFT JOIN cache ON files.filePath IS NULL AND cache.filePath = value) AS file
    WHERE ${isMarkedOrHasLutSql('file.filePath')}),
  staying AS MATERIALIZED (
    SELECT filePath, fileName, fileSize, mtime, ${SPELLING} AS name FROM files
    WHERE ${areStaying} AND filePath NOT IN (SELECT value FROM json_each(@filePaths))
    AND ((${SPELLING}, fileSize) IN (SELECT name, fileSize FROM leaving)
      OR (mtime, fileSize) IN (SELECT mtime, fileSize FROM leaving))),
  gone AS MATERIALIZED (${describe('leaving')}),
  copy AS MATERIALIZED (${describe('staying')})`;

const copiesOf = statement<[{ filePaths: string }], Pair>(`
  WITH ${candidates()}
  SELECT gone.filePath, copy.filePath AS copyPath, ${RANK}
  FROM gone CROSS JOIN copy USING (name, fileSize) WHERE ${IS_COPY}
  UNION ALL SELECT gone.filePath, copy.filePath, ${RANK}
  FROM gone CROSS JOIN copy USING (mtime, fileSize, second, fraction)
  WHERE gone.name <> copy.name AND ${IS_COPY}`);

/** Copies that are proven already and have the same file time are left out, since reading takes long. */
const unreadCopiesOf = statement<[{ filePaths: string }], { filePath: string }>(`
  WITH ${candidates('filePath NOT IN (SELECT filePath FROM file_index WHERE creationTime IS NOT NULL)')}
  SELECT filePath FROM staying EXCEPT
  SELECT copy.filePath FROM gone CROSS JOIN copy USING (name, fileSize, mtime) WHERE ${IS_COPY}`);

/** Finds copies elsewhere in the library for those of the files with which the user has done something. */
export const findCopies = (filePaths: readonly string[]): Copies =>
  chooseCopies(copiesOf.all({ filePaths: asList(filePaths) }));

/** Listed files that could be copies of these, but have not been read yet. */
export const getUnreadCopies = (filePaths: readonly string[]): string[] =>
  unreadCopiesOf.all({ filePaths: asList(filePaths) }).map(({ filePath }) => filePath);

/**
 * Gives each photo one copy at most, and each copy one photo. Among pairs of one rank, copies with which the user has done
 * something come last, since they can't take over everything. When a photo lies in several folders, the paths that have
 * the longest end in common belong together, or else the longest start: a photo on the same disk rather than its backup.
 */
export function chooseCopies(pairs: readonly Pair[]): Copies {
  const copies = new Map(pairs.map(({ filePath, copyPath }) => [filePath, copyPath]));
  if (new Set(copies.values()).size === pairs.length) return copies;
  // All paths are looked up at once. One query for each path would take twenty times as long.
  const haveOwnMarks = findOwnMarks(pairs.map(({ copyPath }) => copyPath));
  const ranked = pairs
    .map((pair) => ({
      ...pair,
      hasOwnMarks: Number(haveOwnMarks.has(pair.copyPath)),
      sameEnd: lengthOfSameEnd(pair.filePath.normalize(), pair.copyPath.normalize()),
      sameStart: lengthOfSameStart(pair.filePath, pair.copyPath),
    }))
    .toSorted(
      (one, other) =>
        one.rank - other.rank ||
        one.hasOwnMarks - other.hasOwnMarks ||
        other.sameEnd - one.sameEnd ||
        other.sameStart - one.sameStart,
    );
  copies.clear();
  const taken = new Set<string>();
  for (const { filePath, copyPath } of ranked) {
    if (copies.has(filePath) || taken.has(copyPath)) continue;
    copies.set(filePath, copyPath);
    taken.add(copyPath);
  }
  return copies;
}

function lengthOfSameEnd(one: string, other: string): number {
  let length = 0;
  // Ends at the start of the shorter text at the latest: `charCodeAt` answers NaN there, which equals nothing.
  while (one.charCodeAt(one.length - 1 - length) === other.charCodeAt(other.length - 1 - length)) length++;
  return length;
}

function lengthOfSameStart(one: string, other: string): number {
  let length = 0;
  while (one.charCodeAt(length) === other.charCodeAt(length)) length++;
  return length;
}

/** Gives what the user has done with these files to their copies. */
export function handToCopies(filePaths: Iterable<string>, copies: Copies): void {
  const leaving = new Map<string, string>();
  for (const filePath of filePaths) {
    const copyPath = copies.get(filePath);
    // The copy may have moved since it was found.
    if (copyPath !== undefined) leaving.set(filePath, pathOfRecords(copyPath));
  }
  if (leaving.size === 0) return;
  inTransaction(() => {
    takeOverMarks(leaving, copies);
    noteHeirs([...leaving.keys()]);
  });
}
