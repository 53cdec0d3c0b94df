// Ratings and edits follow a file that is moved. The library notes first which files are on their way. When the
// application is killed after a move, the next start lets the ratings and edits follow.
import { stat } from 'node:fs/promises';
import { isEqual } from 'es-toolkit';
import { createBatcher } from '../../common/base/batcher.ts';
import { defineRecord, listOf, numberField, stringField } from '../../common/base/record.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { withPhotoLock } from '../files/index.ts';
import { broadcastRemovedFiles, handOverRecords, relinkManagedFolder } from '../folders/index.ts';
import { logMarks } from '../monitor/index.ts';
import {
  deletePersistedFiles,
  flushLibrary,
  getCachedEntryReadOnly,
  getFileFolderPath,
  isMarked,
  noteLeftPaths,
  readJsonSetting,
  rootOf,
  setSetting,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';

const JOURNAL_KEY = 'organizeUnderWay';

const journal = listOf(
  defineRecord({
    sourcePath: stringField(),
    movedPath: stringField(),
    /** Where copies of the file are. */
    copyPaths: listOf(stringField()),
    size: numberField(),
    mtimeMs: numberField(),
  }),
);
export type Move = (typeof journal.default)[number];

const readJournal = () => journal.parse(readJsonSetting(JOURNAL_KEY)) ?? [];
const writeJournal = (moves: readonly Move[]) => setSetting(JOURNAL_KEY, JSON.stringify(moves));

/** Calls `run`, which moves the file, and calls `carry` once it has arrived, so that its ratings and edits follow. */
export function withRecordsCarried(move: Move, run: (carry: () => void) => Promise<void>): Promise<void> {
  return withPhotoLock([move.sourcePath], () => runNoted(move, run));
}

/**
 * Whether ratings or edits are stored for this very file, and not for an earlier photo of its name. A file that the
 * library doesn't list can have some too: a JPEG that a RAW file hides, or a photo whose folder has just come here.
 */
function hasRecords({ sourcePath, size, mtimeMs }: Move): boolean {
  if (getFileFolderPath(sourcePath) !== null) return true;
  const seen = getCachedEntryReadOnly(sourcePath);
  const isSame = seen !== null && sameSourceVersion({ size, mtimeMs }, seen.fileSize, seen.mtime);
  return isSame && isMarked(sourcePath);
}

async function runNoted(move: Move, run: (carry: () => void) => Promise<void>): Promise<void> {
  // While the file is on its way, a scan can list it and the user can mark it, so its records are looked for once more.
  if (!hasRecords(move)) return run(() => (hasRecords(move) ? carryRecords(move) : noteLeftFile(move)));
  // An earlier move from this path may have been of another photo of the same name, so it is finished first.
  for (const earlier of readJournal()) if (earlier.sourcePath === move.sourcePath) await finishMove(earlier);
  writeJournal([...readJournal(), move]);
  await flushLibrary();
  let isCarried = false;
  try {
    await run(() => {
      carryRecords(move);
      isCarried = true;
    });
  } finally {
    // When the file has left without its records, and could not go back, the note stays, and the next start carries on.
    if (isCarried || (await hasLeft(move)) === false) crossOut(move);
  }
}

const noteLeftFile = ({ sourcePath, movedPath }: Move) => noteLeftPaths(new Map([[sourcePath, movedPath]]));

/** Removes a finished move from the notes. A note that stays does no harm, and must not hide how the move ended. */
function crossOut(move: Move): void {
  try {
    writeJournal(readJournal().filter((each) => !isEqual(each, move)));
  } catch (error) {
    console.warn('[organize] the list of moved files could not be stored:', error);
  }
}

/**
 * Ratings and edits follow the file to its new path or, when that is outside the library, to its copy in the library.
 */
function carryRecords({ sourcePath, movedPath, copyPaths }: Move): void {
  carried.add({ from: sourcePath, to: movedPath });
  const places = [movedPath, ...copyPaths];
  const isListed = getFileFolderPath(sourcePath) !== null;
  for (const newPath of isListed ? places : []) {
    const root = rootOf(newPath);
    if (root && relinkManagedFolder(sourcePath, newPath, root.folderPath) > 0) return;
  }
  // Each new path is outside the library or listed already, or the file wasn't listed itself. The ratings and edits go
  // there all the same: left behind, they would be applied to the next photo of that name.
  const heir = places.find((place) => rootOf(place) && !isMarked(place)) ?? movedPath;
  handOverRecords(sourcePath, heir);
  // Otherwise the old path would be listed until the next scan, and could be edited.
  deletePersistedFiles([sourcePath]);
  unlisted.add(sourcePath);
}

const carried = createBatcher<{ from: string; to: string }>({ waitMs: 500 }, (moves) => {
  for (const first of moves.slice(0, 1))
    logMarks('moved', { photos: moves.length, ...first, why: 'the photos were organized' });
});

const unlisted = createBatcher<string>({ waitMs: 500 }, broadcastRemovedFiles);
/** To be called when a run ends: has the windows drop the last files that have left the library. */
export const reportUnlistedFiles = unlisted.flush;

/** For the start: lets the records follow the files that the last run had moved when it was cut off. */
export function finishMoves(): Promise<void> {
  return withPhotoLock([], async () => {
    for (const move of readJournal()) await finishMove(move);
    reportUnlistedFiles();
  });
}

async function finishMove(move: Move): Promise<void> {
  const isGone = await hasLeft(move);
  if (isGone === undefined) return;
  // A scan may have taken the file off the list meanwhile.
  const isKnown = getFileFolderPath(move.sourcePath) !== null || isMarked(move.sourcePath);
  if (isGone && isKnown && !isMarked(move.movedPath)) carryRecords(move);
  crossOut(move);
}

/**
 * Whether the file is at its new path, while its old path is free or taken by another. Undefined when its disk may be
 * away.
 */
async function hasLeft({ sourcePath, movedPath, size, mtimeMs }: Move): Promise<boolean | undefined> {
  const [isTaken, hasArrived] = await Promise.all([sourcePath, movedPath].map((each) => pathExists(each)));
  if (isTaken === undefined || (!isTaken && !hasArrived)) return undefined;
  const isFileAt = (filePath: string) =>
    stat(filePath).then(
      (found) => sameSourceVersion(found, size, mtimeMs),
      () => undefined,
    );
  return !isTaken || ((await isFileAt(movedPath)) === true && (await isFileAt(sourcePath)) === false);
}
