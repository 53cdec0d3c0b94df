import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { upsertPersistedFiles } from '../files/index.ts';
import { initCache } from '../open.ts';
import { readJsonSetting, setSetting } from '../settings.ts';
import { listed } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { getFileLuts, saveFileLuts } from './index.ts';

withTemporaryUserData();
beforeEach(() => {
  initCache();
  vi.useFakeTimers({ now: 2000, toFake: ['Date'] });
});
afterEach(() => void vi.useRealTimers());

it('stamps the assignments that were made, changed or taken back', () => {
  upsertPersistedFiles([listed('gone')]);
  setSetting('fileLuts', JSON.stringify({ same: 'a', other: 'a', gone: 'a' }));
  setSetting('fileLutTimestamps', JSON.stringify({ same: 1, other: 1, earlier: 1 }));
  const fileLuts = { same: 'a', other: 'b', added: 'a' };

  expect(saveFileLuts(fileLuts)).toEqual(fileLuts);
  expect(getFileLuts()).toEqual(fileLuts);
  const stamps = { same: 1, other: 2000, gone: 2000, added: 2000, earlier: 1 };
  expect(readJsonSetting('fileLutTimestamps')).toEqual(stamps);
});

it('keeps the LUT of a missing file when a window that has dropped the file stores all others', () => {
  upsertPersistedFiles([listed('here')]);
  saveFileLuts({ missing: 'a' });
  vi.setSystemTime(3000);
  expect(saveFileLuts({ here: 'b' })).toEqual({ missing: 'a', here: 'b' });
  expect(getFileLuts()).toEqual({ missing: 'a', here: 'b' });
  expect(readJsonSetting('fileLutTimestamps')).toEqual({ missing: 2000, here: 3000 });
});

it('takes damaged maps for empty ones', () => {
  setSetting('fileLuts', '{"a');
  setSetting('fileLutTimestamps', 'null');
  expect(getFileLuts()).toEqual({});
  saveFileLuts({ a: 'b' });
  expect(readJsonSetting('fileLutTimestamps')).toEqual({ a: 2000 });
});

it('takes back the LUT of a file that is not listed when the user says so', () => {
  saveFileLuts({ missing: 'a', alsoMissing: 'b' });
  expect(saveFileLuts({}, ['missing'])).toEqual({ alsoMissing: 'b' });
});
