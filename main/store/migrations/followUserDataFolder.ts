import path from 'node:path';
import type { Change } from './layout.ts';

const KEY = 'userDataFolder';

/** The columns that name pictures of our own, and the folder of these within the user-data folder. */
const PICTURES = [
  ['cache', 'thumbPath', 'cache/thumbnails/'],
  ['file_index', 'thumbPath', 'cache/thumbnails/'],
  ['photo_review', 'thumbnail_path', 'photo_review_cache/'],
  ['photo_review', 'critique_card_path', 'photo_review_cache/'],
] as const;

/** The user-data folder was renamed, or copied to another machine, and our pictures along with it. */
export const followUserDataFolder: Change = (db) => {
  const folder = path.resolve(db.name, '../..');
  const before = db.prepare('SELECT value FROM settings WHERE key = ?').pluck().get(KEY);
  if (before === folder) return;
  for (const [table, column, place] of before ? PICTURES : [])
    db.prepare(
      `UPDATE ${table} SET ${column} = @here || substr(${column}, instr(${column}, @place) + length(@place))
       WHERE instr(${column}, @place) > 0 AND instr(${column}, @here) <> 1`,
    ).run({ here: path.join(folder, place), place: path.join(path.sep, place) });
  db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(KEY, folder);
};
