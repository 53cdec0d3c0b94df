// What proves that two files are one photo: a copy that stays, or a missing photo that is found elsewhere.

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
export const FOLDERS = `
  SELECT rtrim(folderPath, ${SEPARATORS}) AS path, ifnull(copyOf, folderId) AS origin FROM managed_folders`;
export const describe = (files: string) => `
  SELECT file.*, origin, ${SECOND} AS second, ${FRACTION} AS fraction, ${DETAILS.map(detailOf)}
  FROM ${files} AS file LEFT JOIN file_index USING (filePath) LEFT JOIN folder
    ON folder.path = rtrim(substr(filePath, 1, length(filePath) - length(fileName)), ${SEPARATORS})`;

const differ = (columns: readonly string[]) =>
  `(${columns.map((column) => `gone.${column} <> copy.${column}`).join(' OR ')}) IS TRUE`;
export const agree = (columns: readonly string[]) =>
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
export const IS_COPY = `
  NOT ${differ(['second', 'fraction', ...DETAILS])}
  AND (${agree(['origin'])} OR (gone.mtime = copy.mtime AND gone.mtime % 1000 <> 0)
    OR (${agree(['second'])} AND (${agree(['fraction', 'exposureTime', 'durationSeconds'])}
      OR (gone.mtime = copy.mtime AND gone.fraction IS copy.fraction))))
  AND (${agree(['fraction', 'shutterCount'])}
    OR (${serialNumberOf('gone')} <> ${serialNumberOf('copy')}) IS NOT TRUE)`;

export const nameIn = (column: string) => `substr(${column}, 1 + length(
  rtrim(${column}, replace(replace(${column}, '/', ''), '\\', ''))))`;
