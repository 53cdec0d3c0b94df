import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openLibrary } from '../open.ts';
import { readJsonSetting, setSetting } from '../settings.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { getFileLuts, saveFileLuts } from './index.ts';

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  vi.useFakeTimers({ now: 2000, toFake: ['Date'] });
});
afterEach(() => void vi.useRealTimers());

it('stamps the assignments that were made, changed or taken back', () => {
  setSetting('fileLuts', JSON.stringify({ same: 'a', other: 'a', gone: 'a' }));
  setSetting('fileLutTimestamps', JSON.stringify({ same: 1, other: 1, earlier: 1 }));
  const fileLuts = { same: 'a', other: 'b', added: 'a' };

  expect(saveFileLuts({ other: 'b', added: 'a' }, ['gone'])).toEqual(fileLuts);
  expect(getFileLuts()).toEqual(fileLuts);
  const stamps = { same: 1, other: 2000, gone: 2000, added: 2000, earlier: 1 };
  expect(readJsonSetting('fileLutTimestamps')).toEqual(stamps);
});

it('takes damaged maps for empty ones', () => {
  setSetting('fileLuts', '{"a');
  setSetting('fileLutTimestamps', 'null');
  expect(getFileLuts()).toEqual({});
  saveFileLuts({ a: 'b' });
  expect(readJsonSetting('fileLutTimestamps')).toEqual({ a: 2000 });
});
