import { addColumn, type Change, columnsOf } from './layout.ts';

/** The copies of folders remember where these were, since photos may be restored there. */
export const noteFormerPaths: Change = (db) => {
  if (columnsOf(db, 'managed_folders').includes('formerPath')) return;
  addColumn('managed_folders', 'formerPath', 'TEXT')(db);
  db.exec(`
    UPDATE managed_folders SET formerPath = first.folderPath FROM managed_folders AS first
    WHERE first.folderId = managed_folders.copyOf`);
};
