import { inTransaction, statement } from '../connection.ts';
import { isMarkedSql } from '../files/keptRecords.ts';
import { asList } from '../files/pathList.ts';
import { getTimeOverridesByFilePaths, setTimeOverrides } from '../files/timeOverrides.ts';
import { getFileLuts } from './fileLuts.ts';
import { shareMarks } from './move.ts';

// Photos are copied to a new disk, and the old one goes. All that the user has done with them is stored for the old ones.

/** By the paths of photos, those of their copies. */
export type Copies = ReadonlyMap<string, string>;

/** Disks can round times to two seconds. FAT disks keep local time, which summer time shifts by an hour. */
const IS_SAME_TIME = `(abs(gone.mtime - copy.mtime) <= 2000
  OR abs(abs(gone.mtime - copy.mtime) - 3600000) <= 2000)`;

const folderOf = (file: string) =>
  `substr(${file}.filePath, 1, length(${file}.filePath) - length(${file}.fileName) - 1)`;
/** Some programs give copies a new time. */
const IS_IN_COPIED_FOLDER = `(${folderOf('gone')}, ${folderOf('copy')}) IN (
  SELECT rtrim(first.folderPath, '/\\'), rtrim(copied.folderPath, '/\\')
  FROM managed_folders AS first JOIN managed_folders AS copied ON copied.copyOf = first.folderId)`;

const hasLut = (path: string) => `${path} IN (SELECT value FROM json_each(@withLut))`;
// Only what is materialized gets an index for the join, without which each file would be compared with all.
const copiesOf = (areLeaving: string, areStaying: string) =>
  statement<[{ leaving: string; withLut: string }], { filePath: string; copyPath: string }>(`
    WITH gone AS MATERIALIZED (
      SELECT filePath, fileName, fileSize, mtime FROM files
      WHERE ${areLeaving} AND (${isMarkedSql('files.filePath')} OR ${hasLut('filePath')})),
    copy AS MATERIALIZED (SELECT filePath, fileName, fileSize, mtime FROM files WHERE ${areStaying})
    SELECT gone.filePath, copy.filePath AS copyPath FROM gone CROSS JOIN copy USING (fileName, fileSize)
    WHERE (${IS_SAME_TIME} OR ${IS_IN_COPIED_FOLDER})
    AND NOT (${isMarkedSql('copy.filePath')} OR ${hasLut('copy.filePath')})`);
const copiesOfRoot = copiesOf('folderPath = @leaving', 'folderPath <> @leaving');
const copiesOfFiles = copiesOf(
  'filePath IN (SELECT value FROM json_each(@leaving))',
  'filePath NOT IN (SELECT value FROM json_each(@leaving))',
);

/**
 * Finds copies elsewhere in the library for the files of a root, or for a list of files: for those with which the user
 * has done something, copies with which nothing was done.
 */
export function findCopies(leaving: string | readonly string[]): Copies {
  const withLut = asList(Object.keys(getFileLuts()));
  const found =
    typeof leaving === 'string'
      ? copiesOfRoot.all({ leaving, withLut })
      : copiesOfFiles.all({ leaving: asList(leaving), withLut });
  // Of a photo that lies in several folders, each copy gets what belongs to that of its own folder.
  const likest = found
    .map((pair) => ({ ...pair, likeness: lengthOfSameEnd(pair.filePath, pair.copyPath) }))
    .toSorted((one, other) => other.likeness - one.likeness);
  const copies = new Map<string, string>();
  const taken = new Set<string>();
  for (const { filePath, copyPath } of likest) {
    if (copies.has(filePath) || taken.has(copyPath)) continue;
    copies.set(filePath, copyPath);
    taken.add(copyPath);
  }
  return copies;
}

/** Gives what the user has done with these files to their copies. */
export function handToCopies(filePaths: Iterable<string>, copies: Copies): void {
  const leaving = new Map<string, string>();
  for (const filePath of filePaths) {
    const copyPath = copies.get(filePath);
    if (copyPath !== undefined) leaving.set(filePath, copyPath);
  }
  if (leaving.size === 0) return;
  inTransaction(() => {
    shareMarks(leaving);
    // The index shows corrected capture times, too.
    setTimeOverrides(Object.values(getTimeOverridesByFilePaths([...leaving.values()])));
  });
}

function lengthOfSameEnd(one: string, other: string): number {
  let length = 0;
  while (length < one.length && one.at(-1 - length) === other.at(-1 - length)) length++;
  return length;
}
