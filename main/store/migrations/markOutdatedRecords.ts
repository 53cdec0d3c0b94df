import { READER_VERSIONS } from '../../../common/metadata/fileMetadata.ts';
import type { Change } from './layout.ts';

const KEY = 'reader_version';

/** Once stills or clips are read better, they are all read again. Their values are shown until then. */
export const markOutdatedRecords: Change = (db) => {
  const versions = JSON.stringify(READER_VERSIONS);
  if (db.prepare('SELECT value FROM settings WHERE key = ?').pluck().get(KEY) === versions) return;
  db.prepare(
    `UPDATE file_index SET metadataReady = 0 WHERE filePath IN (
       SELECT filePath FROM files JOIN cache USING (filePath)
       WHERE iif(json_valid(metadata), metadata ->> 'readerVersion', NULL)
         IS NOT iif(mediaType = 'still', @still, @movie))`,
  ).run(READER_VERSIONS);
  db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(KEY, versions);
};
