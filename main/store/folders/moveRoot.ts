import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk } from 'es-toolkit';
import { hasPathPrefix } from '../../../common/base/paths.ts';
import { logMarks } from '../../monitor/index.ts';
import { inTransaction, statement } from '../connection.ts';
import { walCheckpoint } from '../upkeep.ts';
import { noteLeftPaths } from './leftPaths.ts';
import {
  type Bound,
  boundFor,
  chooseMoving,
  givenFiles,
  type MovedFiles,
  moveChosen,
  moveFolderRecords,
  moveFormerPaths,
  moveRecordsOfMoving,
  OWNER_COLUMNS,
  setRootPath,
  under,
} from './move.ts';
import { hasPathPrefixSql, isInInnerRootSql } from './paths.ts';

// A disk gets another drive letter, and everything that is stored for its photos has to follow. With hundreds of
// thousands it takes half a minute, so they move some at a time, from the root at the old path to a second one at the new
// path. Both are sound roots after each step. When the program ends meanwhile, the rest follows at the next start.

/** How many files move in one turn of the event loop. */
const STEP = 200;

/**
 * Lets everything that is stored for the files of a root follow them to its new path. So does what is kept for missing
 * photos, since another card may come to the old path. Null, and nothing moves, when there is no such root, when one path
 * lies inside the other, when the new path has another root, or when another file is listed at one of the new paths.
 * `onStep` is told how many files have moved.
 */
export async function updateFolderPath(
  oldPath: string,
  newPath: string,
  onStep: (count: number, total: number) => void = () => {},
): Promise<MovedFiles | null> {
  const bound = boundFor({ oldPath, newPath, root: newPath });
  if (hasPathPrefix(oldPath, newPath) || hasPathPrefix(newPath, oldPath)) return null;
  if (!canMove.get(bound) || obstacle.get({ from: bound.to, back: bound.from, oldPath })) return null;
  addSecondRoot.run(bound);
  noteLeftPaths(new Map([[oldPath, newPath]]));

  const { total = 0 } = countOfRoot.get(bound) ?? {};
  const moved: MovedFiles = { count: 0, edited: [] };
  const moveListed = async () => {
    for (let step = moveSome(bound); step.count > 0; step = moveSome(bound)) {
      moved.count += step.count;
      moved.edited.push(...step.edited);
      onStep(moved.count, total);
      await nextTurn();
    }
  };
  await moveListed();
  let kept = 0;
  for (const unlisted of unlistedOfRoot) {
    for (const some of chunk(unlisted.all(bound), STEP)) {
      moveKept(some);
      kept += some.length;
      await nextTurn();
    }
  }
  // A scan may have listed more meanwhile.
  await moveListed();
  return inTransaction(() => {
    // The user may have removed the root meanwhile.
    if (!canMove.get(bound)) return null;
    moveFolderRecords(bound);
    moveFormerPaths(oldPath, newPath);
    setRootPath(oldPath, newPath);
    const why = 'the root was found there';
    logMarks('moved', { photos: moved.count + kept, from: oldPath, to: newPath, why });
    return moved;
  });
}

/** While a root is moving: the second root at its new path, to which some of its files belong already. */
export const getRootsMovedFrom = (folderPath: string): string[] =>
  movedFrom.all(folderPath).map((root) => root.folderPath);

function moveSome(bound: Bound): MovedFiles {
  walCheckpoint();
  return inTransaction(() => {
    chooseMoving(() => someOfRoot.run(bound));
    return moveChosen(bound);
  });
}

function moveKept(files: readonly KeptFile[]): void {
  inTransaction(() => {
    chooseMoving(() =>
      givenFiles.run(JSON.stringify(files.map(({ filePath, newPath }) => [filePath, newPath]))),
    );
    moveRecordsOfMoving();
  });
}

/**
 * A root at the new path is in the way, unless one of the two was made by a move of the other that was cut off. The
 * disk may have got its former letter back since.
 */
const canMove = statement<[Bound]>(`
  SELECT 1 FROM folders AS root WHERE folderPath = @oldPath AND NOT EXISTS (
    SELECT 1 FROM folders AS other WHERE folderPath = @newPath
    AND other.movedFrom IS NOT @oldPath AND root.movedFrom IS NOT @newPath)`);
const addSecondRoot = statement<[Bound]>(`
  INSERT OR IGNORE INTO folders (folderPath, addedAt, lastScannedAt, sortOrder, volumeUUID, movedFrom)
  SELECT @newPath, addedAt, lastScannedAt, sortOrder, volumeUUID, @oldPath FROM folders WHERE folderPath = @oldPath`);
const movedFrom = statement<[folderPath: string], { folderPath: string }>(
  'SELECT folderPath FROM folders WHERE movedFrom = ?',
);
/**
 * Whether another file is listed where one of the root's files would go. The search begins with the files at the new
 * path, since there are usually none.
 */
const obstacle = statement<[{ from: string; back: string; oldPath: string }]>(`
  SELECT 1 FROM files AS met WHERE ${hasPathPrefixSql('met.filePath')} AND EXISTS (
    SELECT 1 FROM files
    WHERE filePath = @back || substr(met.filePath, length(@from) + 1) AND folderPath = @oldPath)`);
const countOfRoot = statement<[Bound], { total: number }>(
  'SELECT count(*) AS total FROM files WHERE folderPath = @oldPath',
);
const someOfRoot = statement<[Bound]>(`
  INSERT INTO moving SELECT filePath, ${under('filePath')} FROM files WHERE folderPath = @oldPath LIMIT ${STEP}`);

interface KeptFile {
  filePath: string;
  newPath: string;
}
/** What is kept for missing photos moves too, except where another photo is listed at the new path. */
const unlistedOfRoot = OWNER_COLUMNS.map(([table, column]) =>
  statement<[Bound], KeptFile>(`
    SELECT DISTINCT ${column} AS filePath, ${under(column)} AS newPath FROM ${table}
    WHERE ${hasPathPrefixSql(column)} AND ${column} NOT IN (SELECT filePath FROM files)
    AND ${under(column)} NOT IN (SELECT filePath FROM files) AND NOT ${isInInnerRootSql(column)}`),
);
