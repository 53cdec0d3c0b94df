import type { Change } from './layout.ts';

/** Until a large preview was examined, it is taken to be upright when the thumbnail is. */
export const fillPixelsUpright: Change = (db) => {
  const { changes } = db
    .prepare(
      `UPDATE cache SET pixelsUpright = file_index.preRotated FROM file_index
       WHERE cache.rowid IN (SELECT id FROM suspects) AND file_index.filePath = cache.filePath
         AND cache.pixelsUpright IS NULL AND file_index.preRotated IS NOT NULL`,
    )
    .run();
  if (changes > 0) {
    console.log(`[cache] backfilled pixelsUpright from file_index.preRotated for ${changes} entries`);
  }
};
