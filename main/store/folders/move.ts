import { isAtOrUnder } from '../../../common/paths.ts';
import { inTransaction, library, statement } from '../connection.ts';
import { movePathsInMap } from './pathMaps.ts';
import { isAtOrUnderFrom, withoutEnd } from './paths.ts';

export interface MovedFiles {
  count: number;
  /** Those with a stored edit, and so maybe an edited preview. The hash is that of the cache row, if there is one. */
  edited: { filePath: string; newPath: string; hash: string | null }[];
}

/**
 * Lets everything that is stored for the files of a folder follow them to its new path, where they belong to
 * `root`. Only for a folder that is surely gone from its old path. Null, and nothing moves, when one of the files
 * would meet another that is listed.
 */
export function moveFolder(oldPath: string, newPath: string, root: string): MovedFiles | null {
  return move(filesAtOrUnder, { oldPath, newPath, root });
}

/** The same for a root folder. Null, too, when there is no such root any more, or one at the new path. */
export function moveRoot(oldPath: string, newPath: string): MovedFiles | null {
  return inTransaction(() => {
    if (!canMoveRoot.get(oldPath, newPath)) return null;
    const moved = move(filesOfRoot, { oldPath, newPath, root: newPath });
    if (!moved) return null;
    setRootPath.run(newPath, oldPath);
    movePathsInMap('folderLabels', (path) => (path === oldPath ? newPath : path));
    return moved;
  });
}

interface Move {
  oldPath: string;
  newPath: string;
  root: string;
}
type Bound = [Move & { from: string; to: string; now: number }];

function move(
  { obstacle, edited, records, files }: ReturnType<typeof movesOf>,
  given: Move,
): MovedFiles | null {
  const { oldPath, newPath } = given;
  const from = withoutEnd(oldPath);
  const to = withoutEnd(newPath);
  const bound = { ...given, from, to, now: Date.now() };
  return inTransaction(() => {
    if (obstacle.get(bound)) return null;
    const moved = { edited: edited.all(bound), count: 0 };
    withoutRenameTriggers(() => {
      for (const step of records) step.run(bound);
    });
    moved.count = files.run(bound).changes;
    moveMarkers.run(bound);
    for (const map of ['fileLuts', 'fileLutTimestamps'] as const)
      movePathsInMap(map, (path) => (isAtOrUnder(path, oldPath) ? to + path.slice(from.length) : path));
    return moved;
  });
}

/** Every column that names a media file, except for `files`, `cache`, and records that stay behind. */
const PATH_COLUMNS = [
  ['ratings', 'filePath'],
  ['color_labels', 'filePath'],
  ['custom_tag_assignments', 'filePath'],
  ['photo_review', 'filePath'],
  ['edit_params', 'filePath'],
  ['edit_variants', 'originalFilePath'],
  ['gpx_assignments', 'filePath'],
  ['file_time_override', 'filePath'],
  ['file_index', 'filePath'],
  ['media_stack_items', 'filePath'],
  ['media_stacks', 'topFilePath'],
  ['media_auto_stack_overrides', 'topFilePath'],
] as const;

const newPathOf = (column: string) => `@to || substr(${column}, length(@from) + 1)`;

/** The statements that move the listed files for which the condition holds: `files` last, as it tells which. */
function movesOf(condition: string) {
  const areMoving = `IN (SELECT filePath FROM files WHERE ${condition})`;
  const records = PATH_COLUMNS.map(
    ([table, column]) =>
      `UPDATE OR REPLACE ${table} SET ${column} = ${newPathOf(column)} WHERE ${column} ${areMoving}`,
  );
  // The metadata, as JSON, names its file too.
  const cache = `
    UPDATE OR REPLACE cache SET filePath = ${newPathOf('filePath')},
      metadata = replace(metadata, json_quote(filePath), json_quote(${newPathOf('filePath')}))
    WHERE filePath ${areMoving}`;
  return {
    obstacle: statement<Bound>(`
      SELECT 1 FROM files WHERE ${condition}
      AND EXISTS (SELECT 1 FROM files AS there WHERE there.filePath = ${newPathOf('files.filePath')})`),
    edited: statement<Bound, MovedFiles['edited'][number]>(`
      SELECT filePath, ${newPathOf('filePath')} AS newPath, cache.hash
      FROM files JOIN edit_params USING (filePath) LEFT JOIN cache USING (filePath) WHERE ${condition}`),
    // An unlisted file may have left records at a new path. They give way to those of the file that is there now.
    records: [...records, cache].map((sql) => statement<Bound>(sql)),
    files: statement<Bound>(
      `UPDATE files SET filePath = ${newPathOf('filePath')}, folderPath = @root WHERE ${condition}`,
    ),
  };
}

const filesAtOrUnder = movesOf(isAtOrUnderFrom('files.filePath'));
const filesOfRoot = movesOf('files.folderPath = @oldPath');

const moveMarkers = statement<Bound>(`
  UPDATE OR REPLACE managed_folders SET updatedAt = @now,
    folderPath = CASE folderPath WHEN @oldPath THEN @newPath ELSE ${newPathOf('folderPath')} END
  WHERE ${isAtOrUnderFrom('folderPath')}`);

const canMoveRoot = statement<[oldPath: string, newPath: string]>(`
  SELECT 1 FROM folders WHERE folderPath = ?
  AND NOT EXISTS (SELECT 1 FROM folders WHERE folderPath = ?)`);
const setRootPath = statement<[newPath: string, oldPath: string]>(
  'UPDATE folders SET folderPath = ? WHERE folderPath = ?',
);
const renameTriggers = statement<[], { name: string; sql: string }>(
  "SELECT name, sql FROM sqlite_schema WHERE type = 'trigger' AND name LIKE '%_on_cache_rename'",
);

/** The triggers follow one file at a time, and read all stacks for each. Here everything moves at once. */
function withoutRenameTriggers(run: () => void): void {
  const triggers = renameTriggers.all();
  for (const { name } of triggers) library().exec(`DROP TRIGGER ${name}`);
  run();
  for (const { sql } of triggers) library().exec(sql);
}
