import { copyFileSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import Database from 'better-sqlite3';
import { describe, expect, it, vi } from 'vitest';
import { getCachePath, getDbPath } from './open.ts';
import { readPreflightUiLanguagePreference, shouldShowInitial300MigrationPrompt } from './preflight.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';

withTemporaryUserData();

function write(sql: string): void {
  const db = new Database(getDbPath());
  db.pragma('journal_mode = WAL');
  db.exec(sql);
  db.close();
}

const SETTINGS = 'CREATE TABLE settings (key TEXT PRIMARY KEY, value TEXT)';
const FOLDERS = 'CREATE TABLE folders (folderPath TEXT)';
const LIBRARY = `${SETTINGS}; ${FOLDERS}; INSERT INTO folders VALUES ('/a')`;

describe('asks before the conversion', () => {
  it.each([
    ['a library of an old version', LIBRARY, true],
    ['an old one that holds nothing', FOLDERS, false],
    ['one with a file index', `${LIBRARY}; CREATE TABLE file_index (a)`, false],
    [
      'one already agreed to',
      `${LIBRARY}; INSERT INTO settings VALUES ('initial300MigrationAccepted', 'true')`,
      false,
    ],
  ])('%s', (_what, sql, asks) => {
    write(sql);
    const before = [readFileSync(getDbPath()), statSync(getDbPath()).mtimeMs];
    expect(shouldShowInitial300MigrationPrompt()).toBe(asks);
    expect(readdirSync(getCachePath())).toEqual(['cache.db']);
    expect([readFileSync(getDbPath()), statSync(getDbPath()).mtimeMs]).toEqual(before);
  });
});

describe('knows the language', () => {
  const record = (value: string) => `INSERT INTO settings VALUES ('uiStateV3', '${value}')`;
  const older = (value: string) => `INSERT INTO settings VALUES ('uiLanguage', '${value}')`;
  it.each([
    ['of the record first', `${record('{"uiLanguage":"ko"}')}; ${older('ja')}`, 'ko'],
    ['of the older setting when the record is unreadable', `${record('{')}; ${older('zh-Hant')}`, 'zh-Hant'],
    ['only if it is one', record('{"uiLanguage":"tlh"}'), 'system'],
  ])('%s', (_which, sql, language) => {
    write(`${SETTINGS}; ${sql}`);
    expect(readPreflightUiLanguagePreference()).toBe(language);
  });
});

it('makes nothing where there is no library, and fails on none', () => {
  expect([shouldShowInitial300MigrationPrompt(), readPreflightUiLanguagePreference()]).toEqual([
    false,
    'system',
  ]);
  expect(readdirSync(getCachePath())).toEqual([]);

  const logPrefix = vi.spyOn(console, 'error').mockReturnValue();
  writeFileSync(getDbPath(), 'not a database, but long enough to be looked at as one'.repeat(20));
  expect([shouldShowInitial300MigrationPrompt(), readPreflightUiLanguagePreference()]).toEqual([
    false,
    'system',
  ]);
  expect(logPrefix).toHaveBeenCalledWith('[migration300] preflight detection failed:', expect.anything());
});

it('reads what a run that was cut off left in its log', () => {
  const running = new Database(`${getDbPath()}.running`);
  running.pragma('journal_mode = WAL');
  running.exec(LIBRARY);
  for (const part of ['', '-wal']) copyFileSync(`${running.name}${part}`, `${getDbPath()}${part}`);
  running.close();
  const files = ['', '-wal'].map((part) => getDbPath() + part);
  const before = files.map((file) => readFileSync(file));
  expect(shouldShowInitial300MigrationPrompt()).toBe(true);
  expect(files.map((file) => readFileSync(file))).toEqual(before);
});
