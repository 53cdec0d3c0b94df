import path from 'node:path';
import type { Change } from './layout.ts';

/** Earlier versions listed our thumbnails and the photos in the trash when a root lay around the user-data folder. */
export const unlistOwnPictures: Change = (db) => {
  const folder = path.resolve(db.name, '../..') + path.sep;
  db.prepare(
    `DELETE FROM files WHERE substr(filePath, 1, length(@folder)) = @folder
     AND substr(folderPath || @separator, 1, length(@folder)) <> @folder`,
  ).run({ folder, separator: path.sep });
};
