import { copyFileSync, existsSync, renameSync, rmSync } from 'node:fs';
import Database from 'better-sqlite3';
import { connectionIfOpen } from './connection.ts';
import { columnsOf } from './migrations/layout.ts';
import { reasonOf } from './unavailable.ts';

export interface RecordsCopy {
  /** The library. */
  file: string;
  copy: string;
  /** Where the previous copy is moved; null when the new copy replaces it. */
  keepCopyAs: string | null;
}

interface Table {
  name: string;
  sql: string;
}

/** Tables that a scan fills again. They make up nearly all of the file. */
const READ_FROM_PHOTOS = ['cache', 'file_index', 'files', 'organize_dest_hash'];
/** So are prints, except for those of photos that are missing. */
const PRINTS_OF_MISSING = 'WHERE filePath IN (SELECT filePath FROM missing_files)';

/** Whether the library was such a copy, and some of what was stored last could not be read any more. */
export const lacksLastChanges = () => connectionIfOpen()?.pragma('application_id', { simple: true }) === 1;

/** What is wrong with a library or its copy; null when it is sound. */
export function findDamage(file: string): string | null {
  const db = new Database(file, { readonly: true, fileMustExist: true });
  try {
    const found = String(db.pragma('quick_check(1)', { simple: true }));
    return found === 'ok' ? null : found;
  } catch (error) {
    if (error instanceof Error && reasonOf(error) === 'damaged') return error.message;
    throw error;
  } finally {
    db.close();
  }
}

/**
 * Copies what a scan can't read again. The copy can be opened as a library, and has everything that a newer version of
 * the application has stored.
 */
export function copyRecords({ file, copy, keepCopyAs }: RecordsCopy): void {
  const unfinished = newFileBeside(copy);
  writeRecords(file, unfinished);
  if (keepCopyAs) renameSync(copy, keepCopyAs);
  renameSync(unfinished, copy);
}

/**
 * Updates the copy from a damaged library, as far as the library can be read. All else in the copy stays as it was.
 * Marks and edits that were deleted after the copy was made are therefore there again. A damaged copy is made anew.
 */
export function rescueRecords({ file, copy }: Omit<RecordsCopy, 'keepCopyAs'>): void {
  const unfinished = newFileBeside(copy);
  if (existsSync(copy) && !findDamage(copy)) copyFileSync(copy, unfinished);
  writeRecords(file, unfinished);
  renameSync(unfinished, copy);
}

/**
 * The new copy is written beside the previous one, which stays until the new one is whole. A run that was cut off may
 * have left a journal, by which SQLite would undo what the new file begins with.
 */
function newFileBeside(copy: string): string {
  const unfinished = `${copy}.new`;
  for (const file of [unfinished, `${unfinished}-journal`]) rmSync(file, { force: true });
  return unfinished;
}

function writeRecords(from: string, to: string): void {
  // Opened for reading only, so that the library and the log beside it stay as they are.
  const library = new Database(from, { readonly: true, fileMustExist: true });
  const copy = new Database(to);
  try {
    // With this, a library file can be read even if its end is missing.
    library.unsafeMode().pragma('writable_schema = ON');
    // Stack members of older versions may lack their stack.
    copy.pragma('foreign_keys = OFF');
    // So that all is of one moment.
    library.exec('BEGIN');
    const tables = library
      .prepare<[], Table>(
        `SELECT name, sql FROM sqlite_schema JOIN pragma_table_list AS list USING (name)
         WHERE list.schema = 'main' AND list.type = 'table' AND name NOT LIKE 'sqlite_%'`,
      )
      .all();
    if (tables.length === 0) throw new Error('The library has been emptied');
    let isWhole = true;
    const reportLoss = () => {
      isWhole = false;
    };
    copy.function('report_loss', reportLoss);
    copy.transaction(() => {
      for (const table of tables) copyTable(library, copy, table, reportLoss);
      // SQLite leaves this number in the file to applications.
      if (!isWhole) copy.pragma('application_id = 1');
    })();
  } finally {
    copy.close();
    library.close();
  }
}

/**
 * An edit with masks fills many pages of the library's file. When one of these is damaged, the edit may be read without
 * an error, but with wrong text. So an edit that is in the copy already is replaced only if it was changed since, and
 * its new text can be parsed.
 */
const KEEP_SOUND_EDITS = `
  CREATE TEMP TRIGGER keep_sound_edits BEFORE INSERT ON edit_params
  BEGIN
    SELECT RAISE(IGNORE) FROM edit_params WHERE filePath = new.filePath AND updatedAt = new.updatedAt;
    SELECT report_loss(), RAISE(IGNORE)
    WHERE NOT json_valid(new.paramsJson) OR NOT json_valid(ifnull(new.cropJson, 'null'));
  END`;

function copyTable(
  library: Database.Database,
  copy: Database.Database,
  { name, sql }: Table,
  reportLoss: () => void,
): void {
  if (columnsOf(copy, name).length === 0) copy.exec(sql);
  if (READ_FROM_PHOTOS.includes(name)) return;
  if (name === 'edit_params') copy.exec(KEEP_SOUND_EDITS);
  const known = columnsOf(copy, name);
  const columns = columnsOf(library, name).filter((column) => known.includes(column));
  const insert = copy.prepare(
    `INSERT OR REPLACE INTO ${name} (${columns}) VALUES (${columns.map(() => '?')})`,
  );
  const condition = name === 'prints' ? PRINTS_OF_MISSING : '';
  // Damage within a table ends the first reading. The second begins at the other end.
  for (const order of ['', 'ORDER BY rowid DESC']) {
    try {
      const rows = library
        .prepare<[], unknown[]>(`SELECT ${columns} FROM ${name} ${condition} ${order}`)
        .raw();
      for (const row of rows.iterate()) insert.run(row);
      return;
    } catch (error) {
      // A damaged row can also be read without an error, but with values that the copy's table refuses.
      if (reasonOf(error) !== 'damaged' && !isConstraintError(error)) throw error;
    }
  }
  reportLoss();
}

const isConstraintError = (error: unknown) =>
  error instanceof Database.SqliteError && error.code.startsWith('SQLITE_CONSTRAINT');
