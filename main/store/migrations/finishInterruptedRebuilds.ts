import { type Change, columnsOf, keyOf, tableExists } from './layout.ts';

/**
 * Older versions rebuild a table in separate steps: fill "cache_new", drop "cache", rename. Cut off before the rename,
 * they start again with an empty "cache", and leave the rows in "cache_new". Cut off earlier, they leave both tables.
 */
export const finishInterruptedRebuilds: Change = (db) => {
  // A folder that was removed in the meantime must not come back.
  if (tableExists(db, 'files_new')) {
    db.exec('DELETE FROM files_new WHERE folderPath NOT IN (SELECT folderPath FROM folders)');
  }
  const isRebuilt = {
    cache: keyOf(db, 'cache') === 'filePath',
    files: keyOf(db, 'files') === 'filePath',
    photo_review: columnsOf(db, 'photo_review').includes('variant'),
  };
  for (const [table, rebuilt] of Object.entries(isRebuilt)) {
    const known = columnsOf(db, table);
    const columns = columnsOf(db, `${table}_new`).filter((column) => known.includes(column));
    if (rebuilt && columns.length > 0) {
      db.exec(`INSERT OR IGNORE INTO ${table} (${columns}) SELECT ${columns} FROM ${table}_new`);
    }
    db.exec(`DROP TABLE IF EXISTS ${table}_new`);
  }
};
