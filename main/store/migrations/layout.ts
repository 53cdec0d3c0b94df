import type { Database } from 'better-sqlite3';
import { TABLES } from '../schema.ts';

/** One change of the library's layout or rows. It finds out by itself whether there is anything to do. */
export type Change = (db: Database) => void;

interface Column {
  name: string;
  /** Its position in the primary key, from 1; 0 when it has none. */
  pk: number;
}

const columns = (db: Database, table: string) =>
  db.prepare<[string], Column>('SELECT name, pk FROM pragma_table_info(?)').all(table);

/** Empty when there is no such table. */
export const columnsOf = (db: Database, table: string): string[] =>
  columns(db, table).map(({ name }) => name);

export const tableExists = (db: Database, table: string): boolean => columns(db, table).length > 0;

export const keyOf = (db: Database, table: string): string | undefined =>
  columns(db, table).find(({ pk }) => pk === 1)?.name;

export const addColumn =
  (table: string, column: string, definition: string): Change =>
  (db) => {
    if (!columnsOf(db, table).includes(column)) db.exec(`ALTER TABLE ${table} ADD ${column} ${definition}`);
  };

/** Gives a table today's layout. The copying statement fills it from the former one, named "..._old". */
export function rebuild(db: Database, table: string, copying: string): void {
  // Without this, a trigger left broken by some earlier version would forbid the renaming.
  db.pragma('legacy_alter_table = ON');
  db.exec(`ALTER TABLE ${table} RENAME TO ${table}_old; ${TABLES}; ${copying}; DROP TABLE ${table}_old`);
  // The indexes of the former table were in the way until now.
  db.exec(TABLES);
}

/** Makes a change only once in each library, as it goes through all files. The setting `key` notes that it was made. */
export const onceInLibrary =
  (key: string, change: Change): Change =>
  (db) => {
    if (db.prepare('SELECT 1 FROM settings WHERE key = ?').get(key)) return;
    change(db);
    db.prepare("INSERT INTO settings (key, value) VALUES (?, 'true')").run(key);
  };
