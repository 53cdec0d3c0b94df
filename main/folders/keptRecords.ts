import path from 'node:path';
import { getOrganizeDb, moveRecords } from '../store/index.ts';
import { watchFileLuts } from './tellOfMarks.ts';

// A file that is gone leaves the listing only: most of what is stored for it is kept, in case it comes back.

const TABLES = ['cache', 'ratings', 'color_labels', 'custom_tag_assignments', 'edit_params'];

/** Those of the files for which something is stored. */
export function withRecords(filePaths: readonly string[]): string[] {
  const isIn = TABLES.map((table) => `value IN (SELECT filePath FROM ${table})`);
  return getOrganizeDb()
    .prepare<[string], string>(`SELECT value FROM json_each(?) WHERE ${isIn.join(' OR ')}`)
    .pluck()
    .all(JSON.stringify(filePaths));
}

/** Brings to a folder's new place what is kept for unlisted files directly in it. */
export function bringKeptRecords(oldPath: string, newPath: string): void {
  const pathsIn = TABLES.map(
    (table) => `SELECT filePath FROM ${table} WHERE filePath > @from AND filePath < @from || char(0x10ffff)`,
  );
  const pairs = getOrganizeDb()
    .prepare<[Record<'from' | 'to' | 'separator', string>], [string, string]>(`
      SELECT filePath, @to || substr(filePath, length(@from) + 1) AS newPath FROM (${pathsIn.join(' UNION ')})
      WHERE instr(substr(filePath, length(@from) + 1), @separator) = 0
        AND newPath NOT IN (SELECT filePath FROM files)`)
    .raw()
    .all({ from: path.join(oldPath, path.sep), to: path.join(newPath, path.sep), separator: path.sep });
  if (pairs.length === 0) return;
  const tellOfFileLuts = watchFileLuts();
  moveRecords(new Map(pairs));
  tellOfFileLuts();
}
