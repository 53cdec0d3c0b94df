/*
 * Cuts off the move of a root halfway by closing the library, then checks that later moves unite
 * both halves under one root with every rating kept. Each case starts from the same split state
 * and differs only in where the disk turns up next.
 */
import { beforeEach, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { upsertPersistedFiles } from '../files/index.ts';
import { batchSetRating } from '../marks/index.ts';
import { closeLibrary, openLibrary } from '../open.ts';
import { listed } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { addPersistedFolder, getPersistedFolders, updateFolderPath } from './index.ts';

withTemporaryUserData();

const COUNT = 1000;
const [D, E, F] = ['D:\\', 'E:\\', 'F:\\'];

beforeEach(() => {
  openLibrary();
  addPersistedFolder(D);
  const files = Array.from({ length: COUNT }, (_, number) => listed(`${D}${number}.nef`, { folderPath: D }));
  upsertPersistedFiles(files);
  batchSetRating(
    files.map(({ filePath }) => filePath),
    3,
  );
});

it.each<[what: string, moves: [from: string, to: string][], end: string]>([
  ['the disk still has its new letter', [[D, E]], E],
  ['it has its former letter again', [[E, D]], D],
  [
    'it has a third letter',
    [
      [D, F],
      [E, F],
    ],
    F,
  ],
  [
    'it has a third letter, and the other half comes first',
    [
      [E, F],
      [D, F],
    ],
    F,
  ],
])('brings a root together whose move was cut off when %s', async (_what, moves, end) => {
  const [{ id } = { id: 0 }] = getPersistedFolders();
  const cutOff = updateFolderPath(D, E, (count) => {
    // Files move 200 at a time, so this closes the library at 600: those are committed under E,
    // and 400 stay under D.
    if (count >= COUNT / 2) closeLibrary();
  });
  await expect(cutOff).rejects.toThrow('not open');
  openLibrary();
  expect(getPersistedFolders()).toHaveLength(2);

  for (const [from, to] of moves) expect(await updateFolderPath(from, to)).not.toBeNull();
  expect(getPersistedFolders()).toMatchObject([{ folderPath: end }]);
  // The renamed row of D replaces the second root, so the id from before the move survives. Moving
  // back to D keeps the second root's row instead.
  if (end === E) expect(getPersistedFolders()).toMatchObject([{ id }]);
  // The join drops files that lost their rating, and the three characters compared are the drive
  // prefix.
  const whole = library().prepare(`
    SELECT count(*) FROM files JOIN ratings USING (filePath) WHERE folderPath = ? AND substr(filePath, 1, 3) = folderPath`);
  expect(whole.pluck().get(end)).toBe(COUNT);
});
