/*
 * Tests custom tags against a temporary library: their order and limit, tags that leave the set,
 * and a stored set that can't be parsed. Each test begins with the tags a to g and a fake clock,
 * which add() moves on, since a file's tags are listed by the time they were given.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openLibrary } from '../open.ts';
import { setSetting } from '../settings.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import {
  addCustomTagsToFiles,
  clearCustomTagsFromFiles,
  getAllCustomTagAssignments,
  getCustomTagAssignmentsForFile,
  removeCustomTagsFromFiles,
} from './customTagAssignments.ts';
import { getCustomTagSettings, setCustomTagSettings } from './customTagSettings.ts';

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  vi.useFakeTimers({ toFake: ['Date'] });
  defineTags('abcdefg');
});
afterEach(() => void vi.useRealTimers());

const defineTags = (ids: string) => setCustomTagSettings({ tags: [...ids].map((id) => ({ id, code: id })) });

/** Each letter is a tag. */
function add(filePaths: string[], tagIds: string) {
  // Without this step, two calls could share a time, and their tags would be listed by id alone.
  vi.advanceTimersByTime(1);
  addCustomTagsToFiles(filePaths, [...tagIds]);
}
const tagsOf = (filePath: string) => getCustomTagAssignmentsForFile(filePath).join('');

it('lists the tags of a file as they were given, five at most', () => {
  add(['/a'], 'dxb');
  add(['/a', '/b'], 'c');
  // Giving b again renews its time, so b, d, c becomes d, c, b. The unknown x was dropped.
  add(['/a'], 'b');
  expect(tagsOf('/a')).toBe('dcb');

  // With three tags, /a has room for e and f only; /b has one and takes all four.
  add(['/a', '/b'], 'efga');
  expect(getAllCustomTagAssignments()).toEqual({ '/a': [...'dcbef'], '/b': [...'caefg'] });
  add(['/a'], 'g');
  expect(tagsOf('/a')).toBe('dcbef');
});

it('keeps tags that have left the set until they are removed', () => {
  add(['/a', '/b'], 'abc');
  defineTags('c');
  expect(tagsOf('/a')).toBe('abc');

  removeCustomTagsFromFiles(['/a'], ['a', 'c']);
  clearCustomTagsFromFiles(['/b']);
  expect(getAllCustomTagAssignments()).toEqual({ '/a': ['b'] });
});

it('starts with no tags when the stored set is damaged', () => {
  setSetting('customTagSettings', '{"tags":[');
  expect(getCustomTagSettings().tags).toEqual([]);
});
