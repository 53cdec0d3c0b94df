import { partition } from 'es-toolkit';
import { statement } from '../connection.ts';
import { isMarkedSql } from '../files/keptRecords.ts';
import { asList } from '../files/pathList.ts';
import { getFileLuts } from './fileLuts.ts';
import { isGoneFromRoot, withoutTrailingSeparator } from './paths.ts';
import { hasOwnMarks, takeOverMarks } from './takeOver.ts';

// Photos are copied to a new disk, and the old one goes. All that the user has done with them is stored for the old ones.

/** By the paths of photos, those of their copies. */
export type Copies = ReadonlyMap<string, string>;

interface Pair {
  filePath: string;
  copyPath: string;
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
/** Some cameras, and most clips, have zeros only. */
const FRACTION = "nullif(CAST('0' || substr(creationTime, 20) AS REAL), 0)";
const SEPARATORS = String.raw`'/\'`;

/** `origin` is the same for folders that were copied from each other. */
const describe = (files: string) => `
  SELECT file.*, origin, ${SECOND} AS second, ${FRACTION} AS fraction, ${DETAILS}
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
 * Cameras use names again, and some write files of one size only. So nothing that is known of both shots may differ, and a
 * copy must lie in a folder that was copied as a whole, or have the same time to the millisecond, which cards don't keep, or
 * have been taken in the same second in the same way.
 */
const IS_COPY = `
  NOT ${differ(['second', 'fraction', ...DETAILS])}
  AND (${agree(['origin'])} OR (gone.mtime = copy.mtime AND gone.mtime % 1000 <> 0)
    OR (${agree(['second'])} AND ${agree(['fraction', 'exposureTime', 'durationSeconds'])}))
  AND (${agree(['fraction', 'shutterCount'])}
    OR (${serialNumberOf('gone')} <> ${serialNumberOf('copy')}) IS NOT TRUE)`;

const copiesOf = <Leaving>(areLeaving: string, areStaying: string) =>
  statement<[Leaving & { withLut: string }], Pair>(`
    WITH
    folder AS MATERIALIZED (
      SELECT rtrim(folderPath, ${SEPARATORS}) AS path, ifnull(copyOf, folderId) AS origin FROM managed_folders),
    leaving AS MATERIALIZED (
      SELECT * FROM (${areLeaving}) AS file
      WHERE ${isMarkedSql('file.filePath')} OR filePath IN (SELECT value FROM json_each(@withLut))),
    staying AS MATERIALIZED (
      SELECT filePath, fileName, fileSize, mtime FROM files
      WHERE ${areStaying} AND (fileName, fileSize) IN (SELECT fileName, fileSize FROM leaving)),
    gone AS MATERIALIZED (${describe('leaving')}),
    copy AS MATERIALIZED (${describe('staying')})
    SELECT gone.filePath, copy.filePath AS copyPath
    FROM gone CROSS JOIN copy USING (fileName, fileSize) WHERE ${IS_COPY}`);

const listed = 'SELECT filePath, fileName, fileSize, mtime FROM files WHERE';
const copiesOfFiles = copiesOf<{ filePaths: string }>(
  `${listed} filePath IN (SELECT value FROM json_each(@filePaths))`,
  'filePath NOT IN (SELECT value FROM json_each(@filePaths))',
);
const NAME = `substr(filePath, 1 + length(
  rtrim(filePath, replace(replace(filePath, '/', ''), '\\', ''))))`;
const copiesOfRoot = copiesOf<{ root: string; from: string | null }>(
  `${listed} folderPath = @root
   UNION ALL SELECT filePath, ${NAME}, fileSize, mtime FROM cache WHERE ${isGoneFromRoot}`,
  'folderPath <> @root',
);

/** Finds copies elsewhere in the library for those of the files with which the user has done something. */
export const findCopies = (filePaths: readonly string[]): Copies =>
  chooseCopies(copiesOfFiles.all({ filePaths: asList(filePaths), withLut: pathsWithLut() }));

/** The same for the files of a root; `withGone` also for those that are missing. */
export const findCopiesOfRoot = (root: string, { withGone }: { withGone: boolean }): Copies =>
  chooseCopies(
    copiesOfRoot.all({
      root,
      from: withGone ? withoutTrailingSeparator(root) : null,
      withLut: pathsWithLut(),
    }),
  );

/** Listed files that could be copies of these, but have not been read yet. */
export const getUnreadNamesakes = (filePaths: readonly string[]): string[] =>
  unreadNamesakes.all({ filePaths: asList(filePaths) }).map(({ filePath }) => filePath);
const unreadNamesakes = statement<[{ filePaths: string }], { filePath: string }>(`
  SELECT filePath FROM files
  WHERE (fileName, fileSize) IN (
    SELECT fileName, fileSize FROM files AS file
    WHERE filePath IN (SELECT value FROM json_each(@filePaths)) AND ${isMarkedSql('file.filePath')})
  AND filePath NOT IN (SELECT value FROM json_each(@filePaths))
  AND filePath NOT IN (SELECT filePath FROM file_index WHERE creationTime IS NOT NULL)`);

const pathsWithLut = () => asList(Object.keys(getFileLuts()));

/**
 * Of a photo that lies in several folders, each copy gets what belongs to that of its own folder. A copy with which the
 * user has done something is chosen last: there, not everything can be taken over.
 */
function chooseCopies(pairs: readonly Pair[]): Copies {
  const copies = new Map(pairs.map(({ filePath, copyPath }) => [filePath, copyPath]));
  if (new Set(copies.values()).size === pairs.length) return copies;
  const ranked = pairs
    .map((pair) => ({ ...pair, likeness: lengthOfSameEnd(pair.filePath, pair.copyPath) }))
    .toSorted((one, other) => other.likeness - one.likeness);
  const [worked, free] = partition(ranked, ({ copyPath }) => hasOwnMarks(copyPath));
  copies.clear();
  const taken = new Set<string>();
  for (const { filePath, copyPath } of [...free, ...worked]) {
    if (copies.has(filePath) || taken.has(copyPath)) continue;
    copies.set(filePath, copyPath);
    taken.add(copyPath);
  }
  return copies;
}

function lengthOfSameEnd(one: string, other: string): number {
  let length = 0;
  // Before its start, a text has NaN, which equals nothing.
  while (one.charCodeAt(one.length - 1 - length) === other.charCodeAt(other.length - 1 - length)) length++;
  return length;
}

/** Gives what the user has done with these files to their copies. `mayReturn` is false for those that are forgotten. */
export function handToCopies(filePaths: Iterable<string>, copies: Copies, mayReturn = true): void {
  const leaving = new Map<string, string>();
  for (const filePath of filePaths) {
    const copyPath = copies.get(filePath);
    if (copyPath !== undefined) leaving.set(filePath, copyPath);
  }
  if (leaving.size > 0) takeOverMarks(leaving, (filePath) => copies.has(filePath), mayReturn);
}
