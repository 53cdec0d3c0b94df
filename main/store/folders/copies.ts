import path from 'node:path';
import { memoize } from 'es-toolkit';
import { inTransaction, statement } from '../connection.ts';
import { isMarkedSql } from '../files/marks.ts';
import { noteHeirs, SPELLING } from '../files/missingFiles.ts';
import { asList } from '../files/pathList.ts';
import { getFileLuts } from './fileLuts.ts';
import { pathOfRecords } from './leftPaths.ts';
import { isGoneFromRoot, withoutTrailingSeparator } from './paths.ts';
import { rootOf } from './roots.ts';
import { findOwnMarks, takeOverMarks } from './takeOver.ts';

// Photographers copy their photos to a new disk, and remove the old one from the library. What they have done with the
// photos is stored for the old files. So the library looks for the copies, and gives it to them.

/** The paths of copies, by the paths of their originals. */
export type Copies = ReadonlyMap<string, string>;

interface Pair {
  filePath: string;
  copyPath: string;
  /** Pairs with a lower one are chosen first. */
  rank: number;
}

/** What the index knows of a shot. */
const DETAILS = [
  'cameraModel',
  'lensModel',
  'focalLength',
  'aperture',
  'exposureTime',
  'iso',
  'durationSeconds',
  'shutterCount',
];
const SECOND = 'substr(creationTime, 1, 19)';
/** Fractions of the second. Zero counts as unknown, since some cameras, and most clips, have only zeros. */
const FRACTION = "nullif(CAST('0' || substr(creationTime, 20) AS REAL), 0)";
const SEPARATORS = String.raw`'/\'`;

/** Earlier versions stored exposure times with other units. */
const detailOf = (column: string) =>
  column === 'exposureTime' ? "rtrim(exposureTime, ' sec秒') AS exposureTime" : column;

/** `origin` is the same for folders that were copied from each other. */
const FOLDERS = `
  SELECT rtrim(folderPath, ${SEPARATORS}) AS path, ifnull(copyOf, folderId) AS origin FROM managed_folders`;
const describe = (files: string) => `
  SELECT file.*, origin, ${SECOND} AS second, ${FRACTION} AS fraction, ${DETAILS.map(detailOf)}
  FROM ${files} AS file LEFT JOIN file_index USING (filePath) LEFT JOIN folder
    ON folder.path = rtrim(substr(filePath, 1, length(filePath) - length(fileName)), ${SEPARATORS})`;

const differ = (columns: readonly string[]) =>
  `(${columns.map((column) => `gone.${column} <> copy.${column}`).join(' OR ')}) IS TRUE`;
const agree = (columns: readonly string[]) =>
  `(${columns.map((column) => `gone.${column} = copy.${column}`).join(' OR ')}) IS TRUE`;
const serialNumberOf = (file: string) => `(
  SELECT CASE WHEN json_valid(metadata) THEN metadata ->> '$.serialNumber' END
  FROM cache WHERE cache.filePath = ${file}.filePath)`;

/**
 * SQL for whether two files of the same name and size are one photo. That alone proves nothing: cameras use names
 * again, and some write files of one size only. So nothing that is known of both may differ, and there must be one of
 * these proofs:
 * - The folder was copied as a whole.
 * - The file times are the same to the millisecond, which memory cards don't store.
 * - Both were taken in the same second, with the same fraction of it, exposure time, duration or file time.
 */
const IS_COPY = `
  NOT ${differ(['second', 'fraction', ...DETAILS])}
  AND (${agree(['origin'])} OR (gone.mtime = copy.mtime AND gone.mtime % 1000 <> 0)
    OR (${agree(['second'])} AND (${agree(['fraction', 'exposureTime', 'durationSeconds'])}
      OR (gone.mtime = copy.mtime AND gone.fraction IS copy.fraction))))
  AND (${agree(['fraction', 'shutterCount'])}
    OR (${serialNumberOf('gone')} <> ${serialNumberOf('copy')}) IS NOT TRUE)`;

/**
 * SQL for the rank of a copy. Copies of the same name come first. What is kept for a missing photo that was found again
 * comes last, since the photo may have got newer marks where it is now.
 */
const RANK = `
  (gone.name <> copy.name) + 2 * (gone.filePath IN (SELECT filePath FROM missing_files WHERE hasHeir)) AS rank`;

interface Search {
  /** SQL for the files that are leaving. */
  leaving: string;
  /** The SQL condition for the files among which copies are looked for. */
  areStaying: string;
}
/** SQL for the marked ones of the files that are leaving, and for all that could be copies of these. */
const candidatesFor = ({ leaving, areStaying }: Search) => `
  leaving AS MATERIALIZED (
    SELECT *, ${SPELLING} AS name FROM (${leaving}) AS file
    WHERE ${isMarkedSql('file.filePath')} OR filePath IN (SELECT value FROM json_each(@withLut))),
  staying AS MATERIALIZED (
    SELECT filePath, fileName, fileSize, mtime, ${SPELLING} AS name FROM files
    WHERE ${areStaying} AND ((${SPELLING}, fileSize) IN (SELECT name, fileSize FROM leaving)
      OR (mtime, fileSize) IN (SELECT mtime, fileSize FROM leaving)))`;

const copiesOf = <Leaving>(search: Search) =>
  statement<[Leaving & { withLut: string }], Pair>(`
    WITH
    folder AS MATERIALIZED (${FOLDERS}),
    ${candidatesFor(search)},
    gone AS MATERIALIZED (${describe('leaving')}),
    copy AS MATERIALIZED (${describe('staying')})
    SELECT gone.filePath, copy.filePath AS copyPath, ${RANK}
    FROM gone CROSS JOIN copy USING (name, fileSize) WHERE ${IS_COPY}
    UNION ALL SELECT gone.filePath, copy.filePath, ${RANK}
    FROM gone CROSS JOIN copy USING (mtime, fileSize, second, fraction)
    WHERE gone.name <> copy.name AND ${IS_COPY}`);

/** Copies that are proven already and have the same file time are left out, since reading takes long. */
const unreadCopiesOf = <Leaving>(search: Search) =>
  statement<[Leaving & { withLut: string }], { filePath: string }>(`
    WITH
    folder AS MATERIALIZED (${FOLDERS}),
    ${candidatesFor({ ...search, areStaying: `filePath NOT IN (${READ}) AND ${search.areStaying}` })},
    gone AS MATERIALIZED (${describe('leaving')}),
    copy AS MATERIALIZED (${describe('staying')})
    SELECT filePath FROM staying EXCEPT
    SELECT copy.filePath FROM gone CROSS JOIN copy USING (name, fileSize, mtime) WHERE ${IS_COPY}`);
const READ = 'SELECT filePath FROM file_index WHERE creationTime IS NOT NULL';

const listed = 'SELECT filePath, fileName, fileSize, mtime FROM files WHERE';
const ofFiles: Search = {
  leaving: `${listed} filePath IN (SELECT value FROM json_each(@filePaths))`,
  areStaying: 'filePath NOT IN (SELECT value FROM json_each(@filePaths))',
};
const copiesOfFiles = copiesOf<{ filePaths: string }>(ofFiles);
const unreadCopiesOfFiles = unreadCopiesOf<{ filePaths: string }>(ofFiles);
const NAME = `substr(filePath, 1 + length(
  rtrim(filePath, replace(replace(filePath, '/', ''), '\\', ''))))`;
const ofRoot: Search = {
  leaving: `
    ${listed} folderPath = @root
    UNION ALL SELECT filePath, ${NAME}, fileSize, mtime FROM cache WHERE ${isGoneFromRoot}`,
  areStaying: 'folderPath <> @root',
};
const copiesOfRoot = copiesOf<{ root: string; from: string | null }>(ofRoot);
const unreadCopiesOfRoot = unreadCopiesOf<{ root: string; from: string | null }>(ofRoot);

const IS_WAITING = 'NOT hasHeir AND missing.filePath NOT IN (SELECT filePath FROM files)';
const HAVE_SAME_SHOT = agree(['fraction', 'shutterCount']);
/**
 * SQL for whether what is known of a listed file was read from another one: it has come to the path since the last scan, and
 * a window has shown it. File times that are an hour apart are the same, as in `sameSourceVersion`.
 */
const WAS_REPLACED = `EXISTS (
  SELECT 1 FROM cache WHERE cache.filePath = copyPath AND metadata IS NOT NULL AND (cache.fileSize <> copy.fileSize
    OR CAST(abs(cache.mtime - copy.mtime) AS INTEGER) NOT IN (0, 3600000)))`;
/**
 * Pairs missing photos with listed photos that have the same size, and the same name or file time. Where the name
 * differs, more must agree, since the photos of a burst differ in little else. Half of all cameras write nothing that
 * tells these apart. Of such a camera, a photo is known by its times, if there is no third one that has the same. That
 * pair is not `isProven`: the listed photo must have come since the missing one was last seen. As long as a listed photo
 * has not been read, only its file time counts.
 */
const originalsOf = statement<
  [{ filePaths: string }],
  Omit<Pair, 'rank'> & { cameAt: number; isProven: 0 | 1; knownAt: number | null }
>(`
  WITH
  folder AS MATERIALIZED (${FOLDERS}),
  listed AS MATERIALIZED (
    SELECT files.filePath, fileSize, mtime, iif(creationTime IS NULL, NULL, ${SPELLING}) AS name
    FROM json_each(@filePaths) CROSS JOIN files ON files.filePath = value LEFT JOIN file_index USING (filePath)),
  pair AS MATERIALIZED (
    SELECT missing.filePath AS gonePath, listed.filePath AS copyPath
    FROM listed CROSS JOIN missing_files AS missing USING (fileSize, name) WHERE ${IS_WAITING}
    UNION SELECT missing.filePath, listed.filePath
    FROM listed CROSS JOIN missing_files AS missing USING (fileSize, mtime) WHERE ${IS_WAITING}),
  gone AS MATERIALIZED (${describe(`(
    SELECT filePath, ${NAME} AS fileName, fileSize, mtime, name FROM missing_files
    WHERE filePath IN (SELECT gonePath FROM pair))`)}),
  copy AS MATERIALIZED (${describe(`(
    SELECT filePath, fileName, fileSize, mtime, ${SPELLING} AS name, listedAt FROM files
    WHERE filePath IN (SELECT copyPath FROM pair))`)}),
  alike AS MATERIALIZED (
    SELECT fileSize, mtime, name FROM (
      SELECT fileSize, mtime, ${SPELLING} AS name FROM files
      UNION SELECT fileSize, mtime, name FROM missing_files AS missing WHERE ${IS_WAITING})
    WHERE (fileSize, mtime) IN (SELECT fileSize, mtime FROM gone)
    EXCEPT SELECT fileSize, mtime, name FROM missing_files WHERE hasHeir),
  known AS MATERIALIZED (
    SELECT filePath, fileSize, mtime, ${SPELLING} AS name, ifnull(listedAt, 0) AS listedAt FROM files
    WHERE (fileSize, mtime) IN (SELECT fileSize, mtime FROM gone))
  SELECT gone.filePath, copyPath, ifnull(listedAt, 0) AS cameAt, gone.name = copy.name OR ${HAVE_SAME_SHOT} AS isProven,
    (SELECT min(listedAt) FROM known WHERE known.name = copy.name AND known.fileSize = copy.fileSize
      AND known.mtime = copy.mtime AND known.filePath <> copyPath) AS knownAt
  FROM pair CROSS JOIN gone ON gone.filePath = gonePath CROSS JOIN copy ON copy.filePath = copyPath
  WHERE ${IS_COPY} AND NOT ${WAS_REPLACED}
  AND (gone.name = copy.name OR (${agree(['second'])} AND (${HAVE_SAME_SHOT}
    OR (gone.mtime = copy.mtime AND NOT EXISTS (
      SELECT 1 FROM alike WHERE alike.fileSize = gone.fileSize AND alike.mtime = gone.mtime
      AND alike.name NOT IN (gone.name, copy.name))))))`);

/** Finds copies elsewhere in the library for those of the files with which the user has done something. */
export const findCopies = (filePaths: readonly string[]): Copies =>
  chooseCopies(copiesOfFiles.all({ filePaths: asList(filePaths), withLut: pathsWithLut() }));

/** Listed files that could be copies of these, but have not been read yet. */
export const getUnreadCopies = (filePaths: readonly string[]): string[] =>
  unreadCopiesOfFiles
    .all({ filePaths: asList(filePaths), withLut: pathsWithLut() })
    .map(({ filePath }) => filePath);

/** `withGone` includes files that are missing from the root. */
const searchIn = (root: string, { withGone }: { withGone: boolean }) => ({
  root,
  from: withGone ? withoutTrailingSeparator(root) : null,
  withLut: pathsWithLut(),
});

/** Finds copies elsewhere in the library for the files of a root. */
export const findCopiesOfRoot = (root: string, options: { withGone: boolean }): Copies =>
  chooseCopies(copiesOfRoot.all(searchIn(root, options)));

/** The same as `getUnreadCopies`, for the files of a root. */
export const getUnreadCopiesOfRoot = (root: string, options: { withGone: boolean }): string[] =>
  unreadCopiesOfRoot.all(searchIn(root, options)).map(({ filePath }) => filePath);

/**
 * Finds out which of these listed files are marked photos that are missing at other paths. A file that was there already
 * when the photo was last seen, such as a backup, is not where it went. So those go first that were listed after the last
 * complete scan of the photo's root, and of their own: a backup that was only just added is not new to its own. Of these,
 * one in the photo's own root goes first: a backup may have been made since that scan, before the photo was renamed.
 */
export function findMissingOriginals(filePaths: readonly string[]): Copies {
  if (!areAnyMissing.get()) return new Map();
  const rootOfFile = memoize(rootOf, { getCacheKey: path.dirname });
  const pairs = originalsOf.all({ filePaths: asList(filePaths) }).map((pair) => {
    const roots = [pair.filePath, pair.copyPath].map(rootOfFile);
    const isNewTo = roots.filter((root) => pair.cameAt > (root?.lastScannedAt ?? pair.cameAt));
    const hasStayed = isNewTo.length > 0 && roots[0]?.id === roots[1]?.id;
    // A photo that had this name elsewhere while the missing one was still there is another one of its burst.
    const isOther = pair.knownAt !== null && pair.knownAt <= (roots[0]?.lastScannedAt ?? 0);
    return { ...pair, isOther, rank: -isNewTo.length - Number(hasStayed) };
  });
  return chooseCopies(pairs.filter(({ isProven, isOther, rank }) => isProven || (rank < 0 && !isOther)));
}
const areAnyMissing = statement<[]>('SELECT 1 FROM missing_files LIMIT 1');

const pathsWithLut = () => asList(Object.keys(getFileLuts()));

/**
 * Gives each photo one copy at most, and each copy one photo. Among pairs of one rank, copies with which the user has done
 * something come last, since they can't take over everything. When a photo lies in several folders, the paths that have
 * the longest end in common belong together, or else the longest start: a photo on the same disk rather than its backup.
 */
function chooseCopies(pairs: readonly Pair[]): Copies {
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

/**
 * Gives what the user has done with these files to their copies. `mayReturn` is false when nothing stays stored for the
 * files themselves.
 */
export function handToCopies(filePaths: Iterable<string>, copies: Copies, mayReturn = true): void {
  const leaving = new Map<string, string>();
  for (const filePath of filePaths) {
    const copyPath = copies.get(filePath);
    // The copy may have moved since it was found.
    if (copyPath !== undefined) leaving.set(filePath, pathOfRecords(copyPath));
  }
  if (leaving.size === 0) return;
  inTransaction(() => {
    takeOverMarks(leaving, copies, mayReturn);
    noteHeirs([...leaving.keys()]);
  });
}
