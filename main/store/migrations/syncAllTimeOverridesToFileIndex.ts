import type { Change } from './layout.ts';

/** The index shows every corrected capture time, also of a file that it doesn't know otherwise. */
export const syncAllTimeOverridesToFileIndex: Change = (db) =>
  db.exec(`
    INSERT INTO file_index (filePath, overriddenCreationTime, updatedAt)
    SELECT filePath, overriddenCreationTime, updatedAt FROM file_time_override WHERE TRUE
    ON CONFLICT (filePath) DO UPDATE
    SET overriddenCreationTime = excluded.overriddenCreationTime, updatedAt = excluded.updatedAt
    WHERE (file_index.overriddenCreationTime, file_index.updatedAt)
      IS NOT (excluded.overriddenCreationTime, excluded.updatedAt)`);
