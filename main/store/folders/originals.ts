import path from 'node:path';
import { memoize } from 'es-toolkit';
import { statement } from '../connection.ts';
import { SPELLING } from '../files/missingFiles.ts';
import { asList } from '../files/pathList.ts';
import { type Copies, chooseCopies, type Pair } from './copies.ts';
import { agree, describe, FOLDERS, IS_COPY, nameIn } from './proofs.ts';
import { rootOf } from './roots.ts';

const IS_WAITING = 'NOT hasHeir AND missing.filePath NOT IN (SELECT filePath FROM files)';
const HAVE_SAME_SHOT = agree(['fraction', 'shutterCount']);
/**
 * SQL for whether what is known of a listed file may have been read from another one, which has come to the path since the
 * last scan. If the file was listed with the missing photo's own time, and what was read has the same capture second, it
 * counts as a copy that was saved again. File times that are an hour apart are the same, as in `sameSourceVersion`.
 */
const WAS_REPLACED = `NOT (gone.mtime = copy.mtime AND ${agree(['second'])}) AND EXISTS (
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
    SELECT filePath, ${nameIn('filePath')} AS fileName, fileSize, mtime, name FROM missing_files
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
  WHERE ${IS_COPY} AND NOT (${WAS_REPLACED})
  AND (gone.name = copy.name OR (${agree(['second'])} AND (${HAVE_SAME_SHOT}
    OR (gone.mtime = copy.mtime AND NOT EXISTS (
      SELECT 1 FROM alike WHERE alike.fileSize = gone.fileSize AND alike.mtime = gone.mtime
      AND alike.name NOT IN (gone.name, copy.name))))))`);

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
