import { addColumn, type Change, columnsOf } from './layout.ts';

/** Folders get a position in the list: at first the order in which they were added. */
export const numberFolders: Change = (db) => {
  if (columnsOf(db, 'folders').includes('sortOrder')) return;
  addColumn('folders', 'sortOrder', 'INTEGER NOT NULL DEFAULT 0')(db);
  db.exec(`
    UPDATE folders SET sortOrder = (
      SELECT COUNT(*) FROM folders AS earlier
      WHERE (earlier.addedAt, earlier.id) < (folders.addedAt, folders.id)
    )`);
};
