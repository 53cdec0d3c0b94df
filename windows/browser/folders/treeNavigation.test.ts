import { expect, it } from 'vitest';
import { indexAfterTreeKey, indexOfTypedName } from './treeNavigation.ts';

// All, Kyoto with Day 1 and Day 2 in it, Card.
const levels = [1, 1, 2, 2, 1];

it.each([
  ['ArrowDown', 1, 2],
  ['ArrowDown', 4, 4],
  ['ArrowUp', 0, 0],
  ['ArrowLeft', 3, 1],
  ['ArrowLeft', 1, 1],
  ['ArrowRight', 1, 2],
  ['ArrowRight', 2, 2],
  ['Home', 3, 0],
  ['End', 0, 4],
  ['Tab', 1, -1],
])('%s leads from row %i to row %i', (key, from, to) => {
  expect(indexAfterTreeKey(key, from, levels)).toBe(to);
});

it.each([
  ['d', 0, 2],
  ['d', 2, 3],
  ['d', 3, 2],
  ['day 2', 2, 3],
  ['day', 2, 2],
  ['k', 4, 1],
  ['x', 3, 3],
  ['ガ', 0, 4],
])('"%s" typed in row %i finds row %i', (text, from, to) => {
  expect(indexOfTypedName(text, from, ['All', 'Kyoto', 'Day 1', 'Day 2', 'ガ'.normalize('NFD')])).toBe(to);
});
