/*
 * Checks reads, writes and prefix deletions of settings against a real SQLite library. Each test
 * opens its own: the hook that makes the folder is registered before `openLibrary`, which needs
 * that folder.
 */
import { beforeEach, expect, it } from 'vitest';
import { openLibrary } from './open.ts';
import { deleteSettingsByPrefix, getSetting, readJsonSetting, setSetting } from './settings.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it('distinguishes an empty value from none', () => {
  setSetting('lut', '/a.cube');
  setSetting('lut', '');
  expect([getSetting('lut'), getSetting('other')]).toEqual(['', null]);
});

it.each([
  ['[1]', [1]],
  ['', null],
  ['[{"name":"Vie', null],
])('reads the JSON text %j as %j', (text, value) => {
  setSetting('list', text);
  expect(readJsonSetting('list')).toEqual(value);
  expect(readJsonSetting('other')).toBeNull();
});

it('deletes by exactly the given beginning', () => {
  // `%` and `_` are wildcards to LIKE, which also ignores the case of ASCII letters. Matched as a
  // pattern, this prefix would take `match:/éx%/a.nef|1` along.
  const prefix = 'match:/é_%/a.nef|';
  const others = [
    'match:/é_%/a.nef.xmp|1',
    'match:/É_%/a.nef|1',
    'match:/éx%/a.nef|1',
    'match:/é_x/a.nef|1',
    'Match:',
  ];
  for (const key of [...others, `${prefix}1`, `${prefix}2`]) setSetting(key, '1');
  expect(deleteSettingsByPrefix(prefix)).toBe(2);
  expect(others.map(getSetting)).toEqual(others.map(() => '1'));
});
