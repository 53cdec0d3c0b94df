/*
 * Checks which paths count as inside a folder, and where a path's folder ends.
 */
import { expect, it } from 'vitest';
import { folderOf, hasPathPrefix } from './paths.ts';

// "/a/bc" begins with "/a/b", but no separator follows there, so it lies outside.
it.each([
  ['/a/b', '/a/b', true],
  ['/a/b/c.nef', '/a/b', true],
  ['/a/bc/c.nef', '/a/b', false],
  ['/A/b/c.nef', '/a/b', false],
  ['/a', '/a/b', false],
  ['D:\\Photos\\c.nef', 'D:\\Photos', true],
  ['D:\\c.nef', 'D:\\', true],
])('%s at or under %s: %s', (path, folder, expected) => {
  expect(hasPathPrefix(path, folder)).toBe(expected);
});

it.each([
  ['/a/b/1.nef', '/a/b'],
  ['C:\\a/b\\1.nef', 'C:\\a/b'],
  ['/1.nef', ''],
  ['1.nef', ''],
])('%s lies in "%s"', (path, folder) => {
  expect(folderOf(path)).toBe(folder);
});
