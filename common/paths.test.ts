/*
 * Runs path pairs through isAtOrUnder: '/a/bc/c.nef' starts with '/a/b' but fails, as 'c' follows
 * instead of a separator.
 */
import { expect, it } from 'vitest';
import { isAtOrUnder } from './paths.ts';

it.each([
  ['/a/b', '/a/b', true],
  ['/a/b/c.nef', '/a/b', true],
  ['/a/bc/c.nef', '/a/b', false],
  ['/A/b/c.nef', '/a/b', false],
  ['/a', '/a/b', false],
  ['D:\\Photos\\c.nef', 'D:\\Photos', true],
  ['D:\\c.nef', 'D:\\', true],
])('%s at or under %s: %s', (path, folder, expected) => {
  expect(isAtOrUnder(path, folder)).toBe(expected);
});
