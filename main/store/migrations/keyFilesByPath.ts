import { type Change, keyOf, rebuild } from './layout.ts';

/**
 * Does for the listing what `keyCacheByPath` does for the cache. The rows count as not yet synced: the cloud knows them
 * by their former key.
 */
export const keyFilesByPath: Change = (db) => {
  if (keyOf(db, 'files') !== 'hash') return;
  console.log('[cache] Migrating files table: PK hash → filePath');
  rebuild(
    db,
    'files',
    `INSERT OR IGNORE INTO files
       (filePath, hash, fileName, fileSize, mtime, extension, codecType, folderPath, mediaType)
     SELECT filePath, hash, fileName, fileSize, mtime, extension, codecType, folderPath, mediaType
     FROM (SELECT *, ROW_NUMBER() OVER (PARTITION BY filePath ORDER BY mtime DESC) AS recency FROM files_old)
     WHERE recency = 1`,
  );
  console.log('[cache] files table migration complete');
};
