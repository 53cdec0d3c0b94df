import { findSidecars } from '../../../common/library/sidecars.ts';
import type { Change } from './layout.ts';

const MARKED = [
  'ratings',
  'color_labels',
  'custom_tag_assignments',
  'photo_review',
  'edit_params',
  'gpx_assignments',
  'file_time_override',
  'media_stack_items',
]
  .map((table) => `SELECT filePath FROM ${table} UNION`)
  .join(' ');

/**
 * Earlier versions kept files in the listing that are hidden beside a RAW file. Those that are marked stay until the next
 * scan, which gives their marks to the RAW file.
 */
export const unlistSidecars: Change = (db) => {
  const filePaths = db.prepare<[], string>('SELECT filePath FROM files').pluck().all();
  const showJpegs = db.prepare("SELECT 1 FROM settings WHERE key = 'show-jpeg-sidecars' AND value = 'true'");
  const sidecars = findSidecars(filePaths, showJpegs.get() !== undefined);
  db.prepare(
    `DELETE FROM files WHERE filePath IN (SELECT value FROM json_each(?))
     AND filePath NOT IN (${MARKED} SELECT originalFilePath FROM edit_variants)`,
  ).run(JSON.stringify([...sidecars.keys()]));
};
