import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { Change } from './layout.ts';

/**
 * Finds the roots that files are listed under, by jumping from one root to the next in the index. With DISTINCT, the
 * database would go through all files.
 */
const LISTED_ROOTS = `
  WITH RECURSIVE listed (root) AS (
    SELECT min(folderPath) FROM files
    UNION ALL
    SELECT (SELECT min(folderPath) FROM files WHERE folderPath > root) FROM listed WHERE root IS NOT NULL
  )
  SELECT root FROM listed WHERE root IS NOT NULL`;

/**
 * A root that was removed during its scan could leave files in the listing. What else is stored for them stays, in case
 * the user adds their folder again. Those that lie in another root are listed under it by its next scan.
 */
export const unlistFilesWithoutRoot: Change = (db) => {
  const roots = db.prepare<[], string>('SELECT folderPath FROM folders').pluck().all();
  const listed = db.prepare<[], string>(LISTED_ROOTS).pluck().all();
  db.function('lies_in_root', (filePath) =>
    Number(roots.some((root) => hasPathPrefix(String(filePath), root))),
  );
  const unlist = db.prepare('DELETE FROM files WHERE folderPath = ? AND NOT lies_in_root(filePath)');
  for (const folder of listed) if (!roots.includes(folder)) unlist.run(folder);
};
