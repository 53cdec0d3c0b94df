import path from 'node:path';
import { isMarkedSql } from '../files/marks.ts';
import type { Change } from './layout.ts';

/**
 * Earlier versions kept marks of photos whose folder was replaced by that of another disk, and looked for these photos
 * nowhere else. Since these marks are noted in `missing_files`, their photos get them wherever they are found. A JPEG
 * that is hidden behind a listed RAW file isn't missing, nor is a photo in the trash.
 */
export const noteMissingPhotos: Change = (db) => {
  const missing = db
    .prepare<[], { filePath: string; fileSize: number; mtime: number }>(
      // The paths are read from an index. Reading past the metadata of all files would take many seconds.
      `SELECT filePath, fileSize, mtime FROM cache WHERE rowid IN (
         SELECT rowid FROM cache
         WHERE filePath NOT IN (SELECT filePath FROM files UNION ALL SELECT trashPath FROM trash_entries)
         AND ${isMarkedSql('cache.filePath')})`,
    )
    .all();
  const listedBeside = db.prepare<[from: string, to: string]>(
    'SELECT 1 FROM files WHERE filePath > ? AND filePath < ?',
  );
  const note = db.prepare(
    'INSERT OR IGNORE INTO missing_files (filePath, name, fileSize, mtime) VALUES (?, ?, ?, ?)',
  );
  for (const { filePath, fileSize, mtime } of missing) {
    const withoutExtension = filePath.slice(0, -path.extname(filePath).length || undefined);
    // "/" follows "." in the order of texts.
    if (listedBeside.get(`${withoutExtension}.`, `${withoutExtension}/`)) continue;
    note.run(filePath, path.basename(filePath).normalize(), fileSize, mtime);
  }
};
