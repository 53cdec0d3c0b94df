/** Some folders end with a separator: the root of a drive, such as "D:\". */
export const withoutTrailingSeparator = (folder: string) => folder.replace(/[\\/]$/, '');

/**
 * SQL for `hasPathPrefix(column, folder)`, with `withoutTrailingSeparator(folder)` bound as @from. What begins with
 * "/a/" lies between "/a/" and "/a0", since "0" follows "/"; likewise "]" follows "\". Unlike a pattern, this takes
 * every character as it is, and the column's index serves it.
 */
export const hasPathPrefixSql = (column: string) => `(${column} = @from
  OR (${column} >= @from || '/' AND ${column} < @from || '0')
  OR (${column} >= @from || '\\' AND ${column} < @from || ']'))`;

/**
 * SQL for whether a file of the root @from belongs to another root inside it, or lies in the user-data folder. That
 * holds the trash, and is outside every root.
 */
export const isInInnerRootSql = (column: string) => `EXISTS (
  SELECT 1 FROM (
    SELECT folderPath FROM folders UNION ALL SELECT value FROM settings WHERE key = 'userDataFolder')
  WHERE length(folderPath) > length(@from)
  AND substr(${column}, 1, length(folderPath)) = folderPath
  AND substr(${column}, length(folderPath) + 1, 1) IN ('/', '\\'))`;

/** SQL that picks what is kept for missing files of the root @from, in case they come back. */
export const isGoneFromRoot = `${hasPathPrefixSql('filePath')}
  AND filePath NOT IN (SELECT filePath FROM files) AND NOT ${isInInnerRootSql('filePath')}`;
