import type { Change } from './layout.ts';

/** Metadata from before the AF point was read gets an empty one. Text that is not a record stays as it is. */
export const markAfPointAsProbed: Change = (db) => {
  const { changes } = db
    .prepare(
      `UPDATE cache SET metadata = json_set(metadata, '$.afPoint', NULL)
       WHERE rowid IN (SELECT id FROM suspects) AND metadata NOT LIKE '%"afPoint"%'
         AND CASE WHEN json_valid(metadata) THEN json_type(metadata) = 'object' END`,
    )
    .run();
  if (changes > 0) console.log(`[cache] Backfilling afPoint for ${changes} entries`);
};
