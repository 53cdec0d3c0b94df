import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { belongsTo, hasPathPrefix } from '../../../common/base/paths.ts';
import { logMarks } from '../../monitor/index.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { inTransaction, library, statement } from '../connection.ts';
import { isMarkedSql, MARKS } from '../files/marks.ts';
import { moveAutoStackOverrides } from '../marks/autoStackOverrides.ts';
import { walCheckpoint } from '../upkeep.ts';
import { moveFileLuts } from './fileLuts.ts';
import { isFormerRoot, noteFormerRoot } from './formerRoots.ts';
import { noteLeftPaths } from './leftPaths.ts';
import { movePathsInMap, removePathsFromMap } from './pathMaps.ts';
import { hasPathPrefixSql, withoutTrailingSeparator } from './paths.ts';

export interface MovedFiles {
  count: number;
  /** The files with a stored edit, which may have an edited preview. The hash is that of their cache row, if any. */
  edited: { filePath: string; newPath: string; hash: string | null }[];
}

/**
 * Lets everything that is stored for the files of a folder follow them to its new path, where they belong to `root`. So
 * does what is kept for photos that are missing from it.
 * Only for a folder that is surely gone from its old path, and isn't inside the new one, or around it. Null, and nothing
 * moves, when another file is listed at one of the new paths.
 */
export function moveFolder(oldPath: string, newPath: string, root: string): MovedFiles | null {
  const bound = boundFor({ oldPath, newPath, root });
  const moved = inTransaction(() => {
    chooseMoving(() => {
      for (const choose of allAtOrUnder) choose.run(bound);
    });
    walCheckpoint();
    if (obstacle.get()) return null;
    const moved = moveChosen(bound);
    moveFolderRecords(bound);
    return moved;
  });
  if (moved) noteLeftPaths(new Map([[oldPath, newPath]]));
  return moved;
}

/**
 * Makes one root of two: a renamed one, whose files have moved already, and the one that the user has added under the
 * new name. False, and both stay, when the renamed root still has files, or the added one was scanned before.
 */
export function mergeRoots(oldPath: string, newPath: string): boolean {
  return inTransaction(() => {
    if (!areOneRoot.get({ oldPath, newPath })) return false;
    setRootPath(oldPath, newPath);
    return true;
  });
}

/** Lets backups know where the folders of a root are now. */
export const moveFormerPaths = (oldPath: string, newPath: string) =>
  void renameFormerPaths.run(boundFor({ oldPath, newPath, root: newPath }));

/** Removes a root that lies inside another. The outer root gets its files, with all that is stored for them. */
export async function handOverRoot(folderPath: string, outerRoot: string): Promise<void> {
  while (isFormerRoot(folderPath) && giveSome.run(outerRoot, folderPath).changes > 0) await nextTurn();
  // The user may have added the root again meanwhile.
  if (!isFormerRoot(folderPath)) return;
  inTransaction(() => {
    deleteRoot.run(folderPath);
    removePathsFromMap('folderLabels', new Set([folderPath]));
  });
  noteFormerRoot(folderPath);
}

export function setRootPath(oldPath: string, newPath: string): void {
  renameRoot.run(newPath, oldPath);
  renameOrigin.run(newPath, oldPath);
  noteFormerRoot(oldPath);
  movePathsInMap('folderLabels', (path) => (path === oldPath ? newPath : path));
}

/**
 * Lets everything that is stored for files follow them to their new paths, except for their listing. A whole batch
 * takes little longer than one file. `why` is for the log; null when the caller writes a line for more than these files.
 * When a whole folder moves, `left` gives the folder's old and new path, in place of those of its files.
 */
export function moveRecords(
  newPaths: ReadonlyMap<string, string>,
  why: string | null = 'the photos were moved',
  left = newPaths,
): void {
  inTransaction(() => moveGiven(newPaths, why, left));
  noteLeftPaths(left);
}

function moveGiven(newPaths: ReadonlyMap<string, string>, why: string | null, left = newPaths): void {
  chooseMoving(() => givenFiles.run(JSON.stringify([...newPaths])));
  moveRecordsOfMoving();
  moveFileLuts((path) => newPaths.get(path) ?? path);
  moveAutoStackOverrides((path) => newPaths.get(path) ?? left.get(path) ?? path);
  const [[from, to] = ['']] = newPaths;
  if (why) logMarks('moved', { photos: newPaths.size, from, to, why });
}

const asideFolder = () => path.join(userDataFolder(), 'missing');

/**
 * Paths at which no photo can be, for all that is stored for these photos. So other photos of the same names don't get
 * it, and the photos themselves do when they are found elsewhere.
 */
export const pathsAside = (filePaths: readonly string[]): ReadonlyMap<string, string> =>
  new Map(
    filePaths.map((filePath) => [
      filePath,
      path.join(
        asideFolder(),
        randomUUID(),
        encodeURIComponent(path.dirname(filePath).toWellFormed()),
        path.basename(filePath),
      ),
    ]),
  );

/** Where a photo was last seen, also when all that is stored for it has stepped aside. */
export function lastPlaceOf(filePath: string): string {
  if (!hasPathPrefix(filePath, asideFolder())) return filePath;
  return path.join(decodeURIComponent(path.basename(path.dirname(filePath))), path.basename(filePath));
}

interface Move {
  oldPath: string;
  newPath: string;
  root: string;
}
export type Bound = Move & { from: string; to: string; newName: string; now: number };

export const boundFor = (move: Move): Bound => ({
  ...move,
  from: withoutTrailingSeparator(move.oldPath),
  to: withoutTrailingSeparator(move.newPath),
  newName: path.basename(move.newPath),
  now: Date.now(),
});

/** Moves the records and the listing of the files in the table `moving`. */
export function moveChosen(bound: Bound): MovedFiles {
  const edited = editedFiles.all();
  moveRecordsOfMoving();
  return { edited, count: moveListing.run(bound).changes };
}

/**
 * Moves what names a folder, or files in it, outside the tables of `PATH_COLUMNS`: markers, trashed photos and LUTs.
 */
export function moveFolderRecords(bound: Bound): void {
  const { oldPath, from, to } = bound;
  moveMarkers.run(bound);
  moveTrashed.run(bound);
  const isInside = belongsTo(oldPath, [userDataFolder()]);
  const newPathOf = (path: string) => (isInside(path) ? to + path.slice(from.length) : path);
  moveFileLuts(newPathOf);
  moveAutoStackOverrides(newPathOf);
}

/**
 * Fills the table `moving` with the old and new paths of the files that move. All other tables are then changed by it.
 */
export function chooseMoving(choose: () => void): void {
  library().exec(`
    CREATE TEMP TABLE IF NOT EXISTS moving (oldPath TEXT PRIMARY KEY NOT NULL, newPath TEXT NOT NULL) WITHOUT ROWID;
    DELETE FROM moving`);
  choose();
}

export const givenFiles = statement<[pairs: string]>(
  'INSERT INTO moving SELECT value ->> 0, value ->> 1 FROM json_each(?)',
);
export const under = (column: string) => `@to || substr(${column}, length(@from) + 1)`;

const obstacle = statement<[]>(`
  SELECT 1 FROM moving CROSS JOIN files ON filePath = newPath
  WHERE filePath NOT IN (SELECT oldPath FROM moving)`);
const editedFiles = statement<[], MovedFiles['edited'][number]>(`
  SELECT filePath, newPath, hash
  FROM edit_params JOIN moving ON oldPath = filePath LEFT JOIN cache USING (filePath)`);

/** Every column that names a media file, except for `files`, `cache`, and records that stay behind. */
const PATH_COLUMNS = [
  ...MARKS,
  ['media_stacks', 'topFilePath'],
  ['media_auto_stack_overrides', 'topFilePath'],
  ['shared_marks', 'filePath'],
  ['missing_files', 'filePath'],
  ['file_index', 'filePath'],
  ['prints', 'filePath'],
] as const;

const newPathOf = (column: string) => `(SELECT newPath FROM moving WHERE oldPath = ${column})`;
const isMoving = (column: string) => `${column} IN (SELECT oldPath FROM moving)`;

/** The columns that say to which file a row belongs. `topFilePath` only says which photo is on top of a stack. */
export const OWNER_COLUMNS = [
  ['cache', 'filePath'],
  ...PATH_COLUMNS.filter(([, column]) => column !== 'topFilePath'),
];

const allAtOrUnder = [['files', 'filePath'], ...OWNER_COLUMNS].map(([table, column = '']) =>
  statement<[Bound]>(`
    INSERT OR IGNORE INTO moving SELECT ${column}, ${under(column)} FROM ${table} WHERE ${hasPathPrefixSql(column)}`),
);

// What was read from a deleted photo may still be stored at one of the new paths. It is deleted, or the photo that moves
// there would get it wherever nothing is known of that.
const leftovers = OWNER_COLUMNS.map(([table, column]) =>
  statement<[]>(
    `DELETE FROM ${table} WHERE ${column} IN (SELECT newPath FROM moving) AND NOT ${isMoving(column)}`,
  ),
);

const moveIn = ([table, column]: (typeof PATH_COLUMNS)[number]) =>
  `UPDATE OR REPLACE ${table} SET ${column} = ${newPathOf(column)} WHERE ${isMoving(column)}`;
const recordMoves = [
  ...PATH_COLUMNS.map(moveIn),
  // The metadata, as JSON, names its file too.
  `UPDATE OR REPLACE cache SET filePath = ${newPathOf('filePath')},
    metadata = replace(metadata, json_quote(filePath), json_quote(${newPathOf('filePath')}))
  WHERE ${isMoving('filePath')}`,
].map((sql) => statement<[]>(sql));

/**
 * Moves the records of the files in the table `moving`. The marks of missing photos may be kept at the new paths. They
 * step aside, since these photos can still be found, on a disk that is away for example.
 */
export function moveRecordsOfMoving(): void {
  const inTheWay = markedInTheWay.all().map(({ newPath }) => newPath);
  if (inTheWay.length > 0) {
    const moving = JSON.stringify(allMoving.all().map(({ oldPath, newPath }) => [oldPath, newPath]));
    moveGiven(pathsAside(inTheWay), 'another photo was moved to the path');
    chooseMoving(() => givenFiles.run(moving));
  }
  for (const step of leftovers) step.run();
  withoutRenameTriggers(() => {
    for (const step of recordMoves) step.run();
  });
}

const markedInTheWay = statement<[], { newPath: string }>(`
  SELECT newPath FROM moving WHERE newPath NOT IN (SELECT oldPath FROM moving)
  AND (${isMarkedSql('moving.newPath')}
    OR (newPath IN (SELECT filePath FROM missing_files) AND newPath NOT IN (SELECT filePath FROM files)))`);
const allMoving = statement<[], { oldPath: string; newPath: string }>('SELECT * FROM moving');

const moveListing = statement<[Bound]>(`
  UPDATE files SET filePath = ${newPathOf('filePath')}, folderPath = @root,
    fileName = iif(filePath = @oldPath, @newName, fileName)
  WHERE ${isMoving('filePath')}`);
const movedFolder = (column: string) =>
  `CASE ${column} WHEN @oldPath THEN @newPath ELSE ${under(column)} END`;
const moveMarkers = statement<[Bound]>(`
  UPDATE OR REPLACE managed_folders SET updatedAt = @now, folderPath = ${movedFolder('folderPath')}
  WHERE ${hasPathPrefixSql('folderPath')}
  AND instr(folderPath, (SELECT value FROM settings WHERE key = 'userDataFolder')) IS NOT 1`);

const renameFormerPaths = statement<[Bound]>(`
  UPDATE managed_folders SET formerPath = ${movedFolder('formerPath')} WHERE ${hasPathPrefixSql('formerPath')}`);

/**
 * Photos in the trash return to where their folder is, so their original path moves with the folder. When a single file
 * moves, a trashed photo that had the same path keeps it.
 */
const moveTrashed = statement<[Bound]>(`
  UPDATE trash_entries SET originalPath = ${under('originalPath')}, originalFolderPath = ${under('originalFolderPath')}
  WHERE originalPath <> @from AND ${hasPathPrefixSql('originalPath')}`);

/** A root that was only just added has not been scanned to its end yet. */
const areOneRoot = statement<[{ oldPath: string; newPath: string }]>(`
  SELECT 1 FROM folders AS renamed JOIN folders AS added
  WHERE renamed.folderPath = @oldPath AND added.folderPath = @newPath AND added.lastScannedAt IS NULL
  AND NOT EXISTS (SELECT 1 FROM files WHERE folderPath = @oldPath)`);
const renameRoot = statement<[newPath: string, oldPath: string]>(
  'UPDATE OR REPLACE folders SET folderPath = ? WHERE folderPath = ?',
);
const renameOrigin = statement<[newPath: string, oldPath: string]>(
  'UPDATE folders SET movedFrom = ? WHERE movedFrom = ?',
);
/** Gives some files to the outer root. All at once would block the event loop: a hundred thousand take a second. */
const giveSome = statement<[outerRoot: string, folderPath: string]>(`
  UPDATE files SET folderPath = ? WHERE filePath IN (SELECT filePath FROM files WHERE folderPath = ? LIMIT 2000)`);
const deleteRoot = statement<[folderPath: string]>('DELETE FROM folders WHERE folderPath = ?');
const renameTriggers = statement<[], { name: string; sql: string }>(
  "SELECT name, sql FROM sqlite_schema WHERE type = 'trigger' AND name LIKE '%_on_cache_rename'",
);

/**
 * Runs a change without the triggers that follow renamed files. They would follow each file by itself and read all
 * stacks each time. The change has to do their work.
 */
function withoutRenameTriggers(run: () => void): void {
  const triggers = renameTriggers.all();
  for (const { name } of triggers) library().exec(`DROP TRIGGER ${name}`);
  run();
  for (const { sql } of triggers) library().exec(sql);
}
