// The thread that looks whether a library is damaged. Of a sound one it keeps a copy of what can't be read again, and makes
// its file smaller after most photos have left it.
import { parentPort, workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { copyRecords, type RecordsCopy } from './recordsCopy.ts';

/** Until a file of this size is written anew, each star has to wait: about a second. */
const MOST_TO_REWRITE = 50_000_000;

const paths: RecordsCopy = workerData;
const { file } = paths;
const damage = findDamage();
if (!damage) {
  copyRecords(paths);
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

/** In a larger library, what is free is used again for the next photos. */
function giveBackRoom(): void {
  const db = new Database(file, { fileMustExist: true });
  try {
    const read = (name: string) => Number(db.pragma(name, { simple: true }));
    const free = read('freelist_count');
    const used = read('page_count') - free;
    if (free > used && used * read('page_size') < MOST_TO_REWRITE) db.exec('VACUUM');
  } catch (error) {
    // On a full disk, say. The library is sound and copied all the same.
    console.warn('[cache] the library keeps its size:', error);
  } finally {
    db.close();
  }
}
