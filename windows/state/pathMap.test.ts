import { expect, it } from 'vitest';
import { PathMap } from './pathMap.ts';

const stars = PathMap.of([
  ['/a/1.nef', 1],
  ['/a/2.nef', 2],
  ['C:\\b\\1.nef', 3],
]);

it('answers a new map with the change, and stays as it was', () => {
  const changed = stars
    .with([
      ['/a/2.nef', 5],
      ['/c/9.nef', 4],
    ])
    .without(['/a/1.nef', '/a/1.nef', 'C:\\b\\1.nef']);

  expect([...changed]).toEqual([
    ['/a/2.nef', 5],
    ['/c/9.nef', 4],
  ]);
  expect([changed.size, changed.has('/a/1.nef'), changed.get('C:\\b\\1.nef')]).toEqual([2, false, undefined]);
  expect([stars.size, stars.get('/a/2.nef'), stars.has('/a/1.nef')]).toEqual([3, 2, true]);
});

it('stays the same map when nothing differs', () => {
  expect(stars.with([['/a/1.nef', 1]])).toBe(stars);
  expect(stars.without(['/a/3.nef', '/d/1.nef'])).toBe(stars);
  expect(stars.with([['/a/3.nef', Number.NaN]]).has('/a/3.nef')).toBe(true);
});

it('moves values to new paths, where they replace what was there', () => {
  const moved = stars.moved(
    (path) => path.replace('/a/1', '/a/2'),
    (value) => value + 10,
  );
  expect([...moved]).toEqual([
    ['/a/2.nef', 11],
    ['C:\\b\\1.nef', 3],
  ]);
  expect(stars.moved((path) => path)).toBe(stars);
});
