import path from 'node:path';
import type { Change } from './layout.ts';

/** Marks and edits that may be stored under a wrong path, which a window made of the file's folder and its old name. */
const GIVEN = ['ratings', 'color_labels', 'custom_tag_assignments', 'edit_params'];

/** Files that were moved to a new name could keep the old one in the listing, and windows looked for them under that. */
export const nameFilesByPath: Change = (db) => {
  const misnamed = db
    .prepare<[], { filePath: string; fileName: string }>(
      `SELECT filePath, fileName FROM files
       WHERE substr(filePath, -length(fileName) - 1) NOT IN ('/' || fileName, '\\' || fileName)`,
    )
    .all();
  const rename = db.prepare('UPDATE files SET fileName = ? WHERE filePath = ?');
  const giveBack = GIVEN.map((table) =>
    db.prepare(`UPDATE OR REPLACE ${table} SET filePath = ? WHERE filePath = ?`),
  );
  for (const { filePath, fileName } of misnamed) {
    rename.run(path.basename(filePath), filePath);
    const shownPath = filePath.slice(0, -fileName.length) + fileName;
    for (const step of giveBack) step.run(filePath, shownPath);
  }
};
