import { expect, it } from 'vitest';
import { findRootFolder, isFileInFolder } from './folderPaths.ts';

it.each([
  ['/a/b/c.nef', '/a/b', true],
  ['/a/b\\c.nef', '/a/b', true],
  ['/a/bc.nef', '/a/b', false],
  ['/a/b', '/a/b', false],
  ['E:\\', 'E:\\', false],
  ['E:\\DCIM\\1.nef', 'E:\\', true],
  ['/1.nef', '/', true],
])('%s lies in %s: %s', (path, folder, isInside) => {
  expect(isFileInFolder(path, folder)).toBe(isInside);
});

it.each([
  ['/a/b/1.nef', '/a/b'],
  ['/a/bc/1.nef', '/a'],
  ['/ab/1.nef', null],
  ['E:\\1.nef', 'E:\\'],
  ['E:\\DCIM\\1.nef', 'E:\\'],
])('the root folder of %s is %s', (path, root) => {
  expect(findRootFolder(path, ['/a', '/a/b', 'E:\\'])).toBe(root);
});
