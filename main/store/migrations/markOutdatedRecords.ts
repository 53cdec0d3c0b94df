import { READER_VERSION } from '../../../common/metadata/fileMetadata.ts';
import type { Change } from './layout.ts';

const KEY = 'reader_version';

/** Once the reader has become better, all files are read again. Their values are shown until then. */
export const markOutdatedRecords: Change = (db) => {
  const version = String(READER_VERSION);
  if (db.prepare('SELECT value FROM settings WHERE key = ?').pluck().get(KEY) === version) return;
  db.prepare(
    `UPDATE file_index SET metadataReady = 0 WHERE filePath IN (
       SELECT filePath FROM files JOIN cache USING (filePath)
       WHERE iif(json_valid(metadata), metadata ->> 'readerVersion', NULL) IS NOT ?)`,
  ).run(READER_VERSION);
  db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(KEY, version);
};
