import { expect, it, vi } from 'vitest';
import { preferences } from './preferences.ts';

it.each<[keyof typeof preferences, string | null, unknown]>([
  ['gridSize', null, 1],
  ['gridSize', 'wide', 0],
  ['gridSize', '7.5', 2],
  ['defaultZoom', null, null],
  ['defaultZoom', '0', 2],
  ['expandedFolders', '{', []],
  ['filters', '{"ratings":[7,2.5,"many"]}', expect.objectContaining({ ratings: [2, 5] })],
])('reads %s stored as %s', (name, stored, value) => {
  vi.stubGlobal('localStorage', { getItem: () => stored });
  expect(preferences[name].read()).toEqual(value);
});
