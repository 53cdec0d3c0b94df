// Ratings and edits follow a file that is moved. The library notes first which files are on their way, so that the next
// start can carry on when the application is killed between the two.
import { isEqual } from 'es-toolkit';
import { defineRecord, listOf, stringField } from '../../common/base/record.ts';
import { handOverRecords, relinkManagedFolder } from '../folders/index.ts';
import { getFileFolderPath, isMarked, readJsonSetting, rootOf, setSetting } from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';

const JOURNAL_KEY = 'organizeUnderWay';

const journal = listOf(
  defineRecord({
    sourcePath: stringField(),
    movedPath: stringField(),
    /** Where copies of the file are. */
    copyPaths: listOf(stringField()),
  }),
);
export type Move = (typeof journal.default)[number];

const readJournal = () => journal.parse(readJsonSetting(JOURNAL_KEY)) ?? [];
const writeJournal = (moves: readonly Move[]) => setSetting(JOURNAL_KEY, JSON.stringify(moves));

/** Runs `move`, which gets the function that lets the records follow, to be called once the file has arrived. */
export async function withRecordsCarried(
  move: Move,
  run: (carry: () => void) => Promise<void>,
): Promise<void> {
  if (getFileFolderPath(move.sourcePath) === null) return run(() => {});
  writeJournal([...readJournal(), move]);
  let isCarried = false;
  try {
    await run(() => {
      carryRecords(move);
      isCarried = true;
    });
  } finally {
    // When the file has left without its records, and could not go back, the next start carries on.
    if (isCarried || (await pathExists(move.sourcePath))) crossOut(move);
  }
}

/** A move that stays noted does no harm, and must not hide how it ended. */
function crossOut(move: Move): void {
  try {
    writeJournal(readJournal().filter((each) => !isEqual(each, move)));
  } catch (error) {
    console.warn('[organize] the list of moved files could not be stored:', error);
  }
}

/** When the file has left the library, its records go to its copy. */
function carryRecords({ sourcePath, movedPath, copyPaths }: Move): void {
  const places = [movedPath, ...copyPaths];
  for (const newPath of places) {
    const root = rootOf(newPath);
    if (root && relinkManagedFolder(sourcePath, newPath, root.folderPath) > 0) return;
  }
  // Its copy may be listed already. Records that stayed behind would be applied to the next photo of that name.
  const heir = places.find((place) => rootOf(place) && !isMarked(place)) ?? movedPath;
  handOverRecords(sourcePath, heir);
}

/** For the start: lets the records follow the files that the last run had moved when it was cut off. */
export async function finishMoves(): Promise<void> {
  for (const move of readJournal()) {
    const [isAtSource, hasArrived] = await Promise.all(
      [move.sourcePath, move.movedPath].map((each) => pathExists(each)),
    );
    // Their disk may be away.
    if (isAtSource === undefined || (!isAtSource && !hasArrived)) continue;
    if (isAtSource === false && getFileFolderPath(move.sourcePath) !== null) carryRecords(move);
    crossOut(move);
  }
}
