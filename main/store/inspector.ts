// The thread that looks whether a library is damaged. Of a sound one it keeps a copy of what can't be read again, and makes
// its file smaller after most photos have left it.
import { renameSync, rmSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { columnsOf } from './migrations/layout.ts';
import { TABLES } from './schema.ts';

export interface Inspection {
  file: string;
  copy: string;
}

/** A scan fills these anew. They are nearly all of the file. */
const READ_FROM_PHOTOS = ['cache', 'file_index', 'files', 'organize_dest_hash'];

/** Until a file of this size is written anew, each star has to wait: about a second. */
const MOST_TO_REWRITE = 50_000_000;

const { file, copy }: Inspection = workerData;
const damage = findDamage();
if (!damage) {
  copyRecords();
  giveBackRoom();
}
parentPort?.postMessage(damage);

/** What is wrong with the library; null when it is sound. */
function findDamage(): string | null {
  const db = new Database(file, { readonly: true, fileMustExist: true });
  try {
    const found = String(db.pragma('quick_check(1)', { simple: true }));
    return found === 'ok' ? null : found;
  } catch (error) {
    if (error instanceof Database.SqliteError && /^SQLITE_(CORRUPT|NOTADB)/.test(error.code))
      return error.message;
    throw error;
  } finally {
    db.close();
  }
}

/** The copy is a library that can be opened. The one before stays until the new one is whole. */
function copyRecords(): void {
  const unfinished = `${copy}.new`;
  rmSync(unfinished, { force: true });
  const db = new Database(unfinished);
  try {
    db.exec(TABLES);
    db.prepare('ATTACH ? AS library').run(file);
    const tables = db
      .prepare<[], string>(
        "SELECT name FROM main.sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'",
      )
      .pluck()
      .all();
    db.transaction(() => {
      for (const table of tables) {
        if (READ_FROM_PHOTOS.includes(table)) continue;
        const columns = columnsOf(db, table);
        db.exec(`INSERT INTO main.${table} (${columns}) SELECT ${columns} FROM library.${table}`);
      }
    })();
  } finally {
    db.close();
  }
  renameSync(unfinished, copy);
}

/** In a larger library, what is free is used again for the next photos. */
function giveBackRoom(): void {
  const db = new Database(file, { fileMustExist: true });
  try {
    const read = (name: string) => Number(db.pragma(name, { simple: true }));
    const free = read('freelist_count');
    const used = read('page_count') - free;
    if (free > used && used * read('page_size') < MOST_TO_REWRITE) db.exec('VACUUM');
  } finally {
    db.close();
  }
}
