import { isMarkedSql } from '../files/marks.ts';
import type { Change } from './layout.ts';

/**
 * Has the next scan look for missing photos that were read at other paths. They get their marks there once a whole batch was
 * read, and the last run may have ended before. Where the user has done something since, be it to take stars back, they don't.
 */
export const seekPhotosThatWereRead: Change = (db) =>
  db.exec(`
    UPDATE missing_files SET isSought = 0, hasHeir = 0 WHERE EXISTS (
      SELECT 1 FROM prints JOIN prints AS found USING (print) JOIN files ON files.filePath = found.filePath
      WHERE prints.filePath = missing_files.filePath AND listedAt > seenAt AND (hasHeir = 0 OR listedAt <= hasHeir)
      AND NOT ${isMarkedSql('found.filePath')} AND found.filePath NOT IN (
        SELECT filePath FROM shared_marks UNION ALL SELECT filePath FROM ratings UNION ALL SELECT filePath FROM color_labels))`);
