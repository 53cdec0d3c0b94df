import type { Change } from './layout.ts';

/**
 * Finds the cache rows that the repairs look at. Reading the whole cache takes long, so this is done once for all
 * repairs.
 */
export const findSuspectRecords: Change = (db) =>
  db.exec(`
    CREATE TEMP TABLE suspects AS SELECT rowid AS id FROM cache
    WHERE metadata NOT LIKE '%"afPoint"%'
      OR (pixelsUpright IS NULL AND filePath IN (SELECT filePath FROM file_index WHERE preRotated IS NOT NULL))`);

export const forgetSuspectRecords: Change = (db) => db.exec('DROP TABLE temp.suspects');
