/*
 * Checks which entry goes when the budget shrinks.
 */
import { expect, it } from 'vitest';
import { LruCache } from './lruCache.ts';

it('keeps as many as the budget allows, those that were used last', () => {
  let maximum = 3;
  const cache = new LruCache<string>(() => maximum);
  for (const key of ['a', 'b', 'c']) cache.set(key, key);
  // Reading "a" makes it the newest, so "b" is dropped.
  cache.get('a');
  maximum = 2;
  cache.trimToBudget();
  expect(['a', 'b', 'c'].filter((key) => cache.has(key))).toEqual(['a', 'c']);
});
