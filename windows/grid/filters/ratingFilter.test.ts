import { expect, it } from 'vitest';
import type { RatingFilter } from '../../state/index.ts';
import { ratingModeOf, withNextMode, withStars } from './ratingFilter.ts';

const filter = (mode: RatingFilter['mode'], value: number): RatingFilter => ({ mode, value });

it.each([
  [null, filter('exact', 0)],
  [filter('exact', 0), filter('gte', 0)],
  [filter('gte', 3), filter('lte', 3)],
  [filter('lte', 3), filter('exact', 3)],
  [filter('unrated', 0), filter('gte', 0)],
])('goes on from %o to %o', (before, after) => expect(withNextMode(before)).toEqual(after));

it.each([
  [null, 3, filter('gte', 3)],
  [filter('lte', 3), 3, null],
  [filter('lte', 3), 4, filter('lte', 4)],
  [filter('exact', 0), 3, filter('exact', 3)],
  [filter('unrated', 0), 3, filter('gte', 3)],
])('turns %o by star %i into %o', (before, stars, after) => expect(withStars(before, stars)).toEqual(after));

it('shows a comparison that it does not offer as the first', () => {
  expect(ratingModeOf(filter('unrated', 0)).symbol).toBe('≥');
});
