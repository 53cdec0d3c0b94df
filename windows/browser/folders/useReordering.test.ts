import { expect, it } from 'vitest';
import { moveFolder } from './useReordering.ts';

it.each([
  ['3', '1', '3124'],
  ['1', '3', '2314'],
  ['1', '4', '2341'],
  ['2', '1', '2134'],
])('%s dropped on %s gives %s', (moved, target, order) => {
  expect(moveFolder(['1', '2', '3', '4'], moved, target).join('')).toBe(order);
});
