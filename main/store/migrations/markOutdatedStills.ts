import { STILL_READER_VERSION } from '../../../common/metadata/fileMetadata.ts';
import type { Change } from './layout.ts';

const KEY = 'still_reader_version';

/** Once the reader has become better, windows ask for all stills again. Their values are shown until then. */
export const markOutdatedStills: Change = (db) => {
  const version = String(STILL_READER_VERSION);
  if (db.prepare('SELECT value FROM settings WHERE key = ?').pluck().get(KEY) === version) return;
  db.prepare(
    `UPDATE file_index SET metadataReady = 0 WHERE filePath IN (
       SELECT filePath FROM files JOIN cache USING (filePath)
       WHERE mediaType = 'still' AND iif(json_valid(metadata), metadata ->> 'readerVersion', NULL) IS NOT ?)`,
  ).run(STILL_READER_VERSION);
  db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(KEY, version);
};
