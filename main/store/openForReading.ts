import Database from 'better-sqlite3';

/**
 * Opens a library's file in another thread, beside the one connection that writes. All that is read there is of one
 * moment.
 */
export function openForReading(file: string): Database.Database {
  const db = new Database(file, { readonly: true, fileMustExist: true });
  // 1 MB. Who reads everything once gains nothing from a larger cache, and would wait for its memory.
  db.pragma('cache_size = -1000');
  addFunctions(db);
  db.exec('BEGIN');
  return db;
}

export function addFunctions(db: Database.Database): void {
  // A Mac can write "é" as two characters, "e" and an accent. With this function, queries take both spellings for the
  // same name.
  db.function('normalized', { deterministic: true }, (name) => String(name).normalize());
}
