import Database from 'better-sqlite3';
import { TABLES } from '../schema.ts';
import { type Change, columnsOf, tableExists } from './layout.ts';

/** The index is made from the cache: with other columns than today's it is not converted but made anew. */
export const dropOutdatedFileIndex: Change = (db) => {
  if (!tableExists(db, 'file_index')) return;
  const found = columnsOf(db, 'file_index').sort();
  if (found.join() !== presentColumns().sort().join()) db.exec('DROP TABLE file_index');
};

function presentColumns(): string[] {
  const blank = new Database(':memory:');
  try {
    blank.exec(TABLES);
    return columnsOf(blank, 'file_index');
  } finally {
    blank.close();
  }
}
