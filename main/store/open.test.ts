import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { expect, it, vi } from 'vitest';
import { lastWriteOf, notedClose } from './lastClose.ts';
import { closeLibrary, getCachePath, getDbPath, openLibrary } from './open.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';

withTemporaryUserData();

/** A library of an earlier layout that fills many pages. */
function writeEarlierLibrary(): void {
  const db = new Database(getDbPath());
  db.pragma('journal_mode = WAL');
  db.exec(`
    CREATE TABLE cache (
      hash TEXT PRIMARY KEY, filePath TEXT NOT NULL, fileSize INTEGER NOT NULL, mtime REAL NOT NULL,
      thumbPath TEXT, metadata TEXT, createdAt INTEGER NOT NULL, accessedAt INTEGER NOT NULL
    );
    WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 500)
    INSERT INTO cache SELECT i, '/' || i, 1, 1, NULL, hex(randomblob(500)), 1, 1 FROM n`);
  db.close();
}

const overwrite = (from: number, to: number) =>
  writeFileSync(getDbPath(), readFileSync(getDbPath()).fill(0x55, from, to));

it.each([
  ['overwritten at its beginning', () => overwrite(0, 100)],
  ['overwritten in the middle', () => overwrite(200_000, 260_000)],
  ['emptied', () => writeFileSync(getDbPath(), '')],
])('refuses a damaged library and leaves it as it is: %s', (_how, damage) => {
  vi.spyOn(console, 'log').mockReturnValue();
  mkdirSync(path.join(getCachePath(), 'thumbnails'));
  writeFileSync(path.join(getCachePath(), 'thumbnails', 'a_thumb.jpg'), '');
  writeEarlierLibrary();
  damage();
  const before = readFileSync(getDbPath());

  const refusal = { reason: 'damaged', path: getDbPath(), message: 'The library database is damaged.' };
  expect(openLibrary).toThrow(expect.objectContaining(refusal));
  expect(readFileSync(getDbPath()).equals(before)).toBe(true);
});

it.each(['2026-12-27', '2041-12-27'])(
  'knows in the next run that nobody else has written since %s',
  (day) => {
    vi.spyOn(Date, 'now').mockReturnValue(Date.parse(day));
    openLibrary();
    closeLibrary();
    vi.restoreAllMocks();
    const lastWrite = lastWriteOf(getDbPath());
    const db = new Database(getDbPath());
    const noted = notedClose(db);
    db.close();
    expect(noted).toBe(lastWrite);
  },
);

it('says when the folder can not be written', () => {
  rmSync(getCachePath(), { recursive: true });
  writeFileSync(getCachePath(), 'a file in its place');
  expect(openLibrary).toThrow(expect.objectContaining({ reason: 'not-writable' }));
});
