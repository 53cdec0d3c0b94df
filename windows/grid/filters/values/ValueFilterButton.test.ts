/*
 * Checks that `withChosen` puts a chosen value that isn't offered first, with count zero.
 */
import { expect, it } from 'vitest';
import { withChosen } from './ValueFilterButton.tsx';

it('still offers what was chosen before other filters left no such file', () => {
  const offered = { value: '35mm', count: 1 };
  expect(withChosen([offered], ['35mm', '85mm'])).toEqual([{ value: '85mm', count: 0 }, offered]);
});
