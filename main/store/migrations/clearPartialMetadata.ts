import type { Change } from './layout.ts';

/** A record that says only whether the thumbnail is upright would keep the real metadata from being read. */
export const clearPartialMetadata: Change = (db) => {
  const { changes } = db
    .prepare(
      `UPDATE cache SET metadata = NULL
       WHERE rowid IN (SELECT id FROM suspects) AND metadata IN ('{"preRotated":true}', '{"preRotated":false}')`,
    )
    .run();
  if (changes === 0) return;
  console.log(`[cache] cleared ${changes} skinny preRotated-only metadata rows`);
  db.exec(
    'UPDATE file_index SET metadataReady = 0 WHERE metadataReady = 1 AND codec IS NULL AND resolution IS NULL',
  );
};
