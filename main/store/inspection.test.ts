import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { library } from './connection.ts';
import {
  clearCachedThumbnailPaths,
  editedPreviewCachePath,
  getThumbnailDir,
  insertTrashEntry,
  setCachedEntry,
  setScrubReady,
  upsertPersistedFiles,
} from './files/index.ts';
import { addPersistedFolder, getPersistedFolders } from './folders/index.ts';
import { giveWayToCopy, inspectLibrary, updateRecordsCopy } from './inspection.ts';
import { batchSetRating, getAllRatings, getEditParams, setEditParams } from './marks/index.ts';
import { closeLibrary, getCachePath, getDbPath, getRecordsCopyPath, openLibrary } from './open.ts';
import { lacksLastChanges } from './recordsCopy.ts';
import { listed, seen } from './testing/exampleRecords.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';
import { walCheckpoint } from './upkeep.ts';

withTemporaryUserData();

const photos = Array.from({ length: 500 }, (_, number) => `/photos/${number}.nef`);

beforeEach(() => {
  openLibrary();
  addPersistedFolder('/photos');
  upsertPersistedFiles(photos.map((photo) => listed(photo)));
  batchSetRating(photos, 3);
  for (const photo of photos) setEditParams(photo, JSON.stringify({ note: 'x'.repeat(1000) }), null);
});

/** Spoils the page that holds the middle of a table. */
function damage(table: string): void {
  const { rootpage } = library()
    .prepare<[string], { rootpage: number }>('SELECT rootpage FROM sqlite_schema WHERE name = ?')
    .get(table) ?? { rootpage: 0 };
  closeLibrary();
  const file = readFileSync(getDbPath());
  const page = (number: number) => file.subarray((number - 1) * 4096, number * 4096);
  // The table's root page lists its other pages. After the header, it tells where each entry begins, and the entry
  // begins with the number of a page.
  const root = page(rootpage);
  const middle = Math.floor(root.readUInt16BE(3) / 2);
  page(root.readUInt32BE(root.readUInt16BE(12 + 2 * middle))).fill(0x55);
  writeFileSync(getDbPath(), file);
  openLibrary();
}

it('finds damage that no start would meet, and keeps what was stored before and after it', async () => {
  // Older versions have left stack members without a stack.
  library().exec("INSERT INTO media_stack_items VALUES ('no stack', '/photos/1.nef', 0, 0)");
  // A newer version has added a table and a column.
  library().exec("CREATE TABLE albums AS SELECT 'Wedding' AS name; ALTER TABLE ratings ADD jury DEFAULT 5");
  expect(await inspectLibrary()).toBeNull();
  damage('edit_params');
  expect(await inspectLibrary()).toMatchObject({ reason: 'damaged', path: getDbPath() });

  const changed = ['/photos/0.nef', '/photos/499.nef'];
  batchSetRating(changed, 5);
  for (const photo of changed) setEditParams(photo, '{"note":"new"}', null);
  closeLibrary();
  updateRecordsCopy();
  renameSync(getRecordsCopyPath(), getDbPath());
  openLibrary();
  expect(lacksLastChanges()).toBe(true);
  expect(getPersistedFolders()).toMatchObject([{ folderPath: '/photos' }]);
  const ratings = getAllRatings();
  const isNew = (photo: string) => Boolean(getEditParams(photo)?.paramsJson.includes('new'));
  expect(photos.filter((photo) => ratings[photo] === 5 && isNew(photo))).toEqual(changed);
  expect(photos.filter((photo) => ratings[photo] === 3 && !isNew(photo))).toHaveLength(498);
  expect(photos.filter((photo) => getEditParams(photo))).toHaveLength(500);
  expect(library().prepare('SELECT name, jury FROM albums, ratings').get()).toEqual({
    name: 'Wedding',
    jury: 5,
  });
});

it('reads what was stored since the copy in a library whose end is missing', async () => {
  await inspectLibrary();
  batchSetRating(photos, 5);
  closeLibrary();
  truncateSync(getDbPath(), statSync(getDbPath()).size - 10 * 4096);
  expect(openLibrary).toThrow('damaged');
  updateRecordsCopy();
  renameSync(getRecordsCopyPath(), getDbPath());
  openLibrary();
  expect(Object.values(getAllRatings())).toEqual(photos.map(() => 5));
  expect(photos.filter((photo) => getEditParams(photo))).toHaveLength(500);
});

it.each([
  ['since it was copied', 'mask', false],
  ['after its user had changed it, and knows of the loss', 'late', true],
])('keeps the sound text of a large edit that was damaged %s', async (_when, word, isLost) => {
  const [photo = ''] = photos;
  const textOf = (mask: string) => JSON.stringify({ mask: mask.repeat(5000) });
  setEditParams(photo, textOf('mask'), null);
  await inspectLibrary();
  if (isLost) setEditParams(photo, textOf(word), null);
  closeLibrary();
  const file = readFileSync(getDbPath());
  const inside = file.indexOf(word.repeat(500)) + 1000;
  writeFileSync(getDbPath(), file.fill(0, inside, inside + 512));
  updateRecordsCopy();
  renameSync(getRecordsCopyPath(), getDbPath());
  openLibrary();
  expect([getEditParams(photo)?.paramsJson, lacksLastChanges()]).toEqual([textOf('mask'), isLost]);
});

it.each([
  ['was deleted', () => rmSync(getDbPath())],
  ['was emptied', () => writeFileSync(getDbPath(), '')],
  ['is damaged', giveWayToCopy],
])('goes on with the copy of a library that %s', async (_how, lose) => {
  await inspectLibrary();
  closeLibrary();
  lose();
  writeFileSync(`${getDbPath()}-wal`, 'left behind');
  openLibrary();
  expect(getPersistedFolders()).toMatchObject([{ folderPath: '/photos' }]);
  expect(Object.keys(getAllRatings())).toHaveLength(photos.length);
  expect(lacksLastChanges()).toBe(false);
});

it.each([
  [
    'the last copy was cut off',
    'edit_params',
    () => {
      const file = `${getRecordsCopyPath()}.new`;
      // SQLite heeds a journal only once part of the change has left the memory.
      const unfinished = new Database(file).exec(
        'PRAGMA cache_size = 1; BEGIN; CREATE TABLE large AS SELECT zeroblob(1000000)',
      );
      const journal = readFileSync(`${file}-journal`);
      unfinished.close();
      writeFileSync(`${file}-journal`, journal);
    },
  ],
  [
    'the copy is damaged, too',
    'file_index',
    () => {
      const content = readFileSync(getRecordsCopyPath());
      writeFileSync(getRecordsCopyPath(), content.fill(0x55, 50 * 4096, 51 * 4096));
    },
  ],
])('goes on with a sound and whole library when %s', async (_how, table, spoil) => {
  await inspectLibrary();
  damage(table);
  closeLibrary();
  spoil();
  giveWayToCopy();
  openLibrary();
  expect(photos.filter((photo) => getEditParams(photo))).toHaveLength(500);
  expect(await inspectLibrary()).toBeNull();
});

it('puts no damaged library aside whose last marks could not be copied', async () => {
  await inspectLibrary();
  closeLibrary();
  // The new copy is written to this path first.
  mkdirSync(`${getRecordsCopyPath()}.new`);
  giveWayToCopy();
  expect(existsSync(getDbPath())).toBe(true);
});

it('keeps the copy of a damaged library when the user goes on with an older one, even twice', async () => {
  await inspectLibrary();
  for (const _time of ['first', 'second']) {
    closeLibrary();
    rmSync(getDbPath());
    new Database(getDbPath()).exec('CREATE TABLE older (a)').close();
    openLibrary();
    await inspectLibrary();
  }
  closeLibrary();
  const [oldest = ''] = readdirSync(getCachePath())
    .filter((name) => /^cache copy \d/.test(name))
    .toSorted();
  renameSync(path.join(getCachePath(), oldest), getDbPath());
  openLibrary();
  expect(Object.keys(getAllRatings())).toHaveLength(photos.length);
});

it('deletes pictures that no photo has any more, once nobody can want them', async () => {
  const [photo = '', other = '', trashed = '', replaced = ''] = photos;
  const thumbnail = (letter: string) => path.join(getThumbnailDir(), `${letter.repeat(64)}_edit1_thumb.jpg`);
  const strip = (letter: string) => path.join(getThumbnailDir(), `${letter.repeat(64)}_scrub`);
  const preview = (filePath: string) => editedPreviewCachePath(filePath, 'a'.repeat(64));
  const used = [thumbnail('a'), thumbnail('b'), preview(photo), preview('/photos/before.nef'), strip('a')];
  setCachedEntry(seen(photo, { thumbPath: thumbnail('a') }));
  setScrubReady(photo);
  setCachedEntry(seen(trashed));
  insertTrashEntry({
    ...{
      originalPath: '/photos/before.nef',
      originalFolderPath: '/photos',
      trashPath: trashed,
      fileName: '',
    },
    ...{ trashUnitId: 'u', fileSize: 1, mediaType: 'still', codecType: '', deletedAt: 1, folderId: null },
    foreignVolume: null,
  });
  // Windows go on showing a photo's old thumbnail until there is a new one.
  setCachedEntry(seen(replaced, { thumbPath: thumbnail('b') }));
  clearCachedThumbnailPaths([replaced]);
  const unused = [thumbnail('c'), preview(other), strip('c')];
  const foreign = path.join(getThumbnailDir(), 'notes.txt');
  const files = [...used, ...unused, foreign];
  for (const file of files) {
    if (file.endsWith('_scrub')) mkdirSync(file);
    else writeFileSync(file, '');
  }

  await inspectLibrary();
  expect(files.filter((file) => !existsSync(file))).toEqual([]);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 60 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  await inspectLibrary();
  expect(files.filter((file) => !existsSync(file))).toEqual(unused);
});

it('makes the file smaller once most photos have left the library', async () => {
  library().exec('DELETE FROM edit_params');
  walCheckpoint();
  await expect.poll(() => statSync(getDbPath()).size, { timeout: 10_000 }).toBeGreaterThan(500_000);
  // The file may still be growing.
  const before = Number(library().pragma('page_count', { simple: true })) * 4096;
  expect(await inspectLibrary()).toBeNull();
  closeLibrary();
  expect(statSync(getDbPath()).size).toBeLessThan(before / 2);
});
