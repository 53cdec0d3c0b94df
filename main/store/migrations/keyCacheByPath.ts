import { type Change, keyOf, rebuild } from './layout.ts';

/** One row per version of a file becomes one row per file, that of its latest version. */
export const keyCacheByPath: Change = (db) => {
  if (keyOf(db, 'cache') !== 'hash') return;
  console.log('[cache] Migrating cache table: PK hash → filePath');
  rebuild(
    db,
    'cache',
    `INSERT OR IGNORE INTO cache
       (filePath, hash, fileSize, mtime, thumbPath, metadata, createdAt, accessedAt, pixelsUpright, scrubReady)
     SELECT filePath, hash, fileSize, mtime, thumbPath, metadata, createdAt, lastAccess, pixelsUpright, scrubReady
     FROM (
       SELECT *,
         MAX(accessedAt) OVER (PARTITION BY filePath) AS lastAccess,
         ROW_NUMBER() OVER (PARTITION BY filePath ORDER BY mtime DESC) AS recency
       FROM cache_old
     )
     WHERE recency = 1`,
  );
  console.log('[cache] cache table migration complete');
};
