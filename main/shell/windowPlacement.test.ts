import { expect, it } from 'vitest';
import { clampWindowToVisibleArea } from './windowPlacement.ts';

const defaultSize = { width: 1400, height: 900 };
/** A laptop's display under a menu bar, and a second one to its left. */
const workAreas = [
  { x: 0, y: 25, width: 1440, height: 875 },
  { x: -1920, y: 0, width: 1920, height: 1080 },
];

it.each([
  ['nothing stored', null, defaultSize],
  ['another value', 'left', defaultSize],
  ['no height', { x: 10, y: 30, width: 800 }, defaultSize],
  ['no width left', { x: 10, y: 30, width: 0, height: 600 }, defaultSize],
  ['no position', { width: 800, height: 600 }, { width: 800, height: 600 }],
  ['half a position', { x: 10, width: 800, height: 600 }, { width: 800, height: 600 }],
  ['on the first display', { x: 10, y: 30, width: 800, height: 600 }, 'as stored'],
  ['on the second display', { x: -1900, y: 0, width: 800, height: 600 }, 'as stored'],
  ['mostly outside, centre inside', { x: 1039, y: 30, width: 801, height: 600 }, 'as stored'],
  ['centre on the right edge', { x: 1040, y: 30, width: 800, height: 600 }, { width: 800, height: 600 }],
  ['centre under the menu bar', { x: 0, y: -276, width: 800, height: 600 }, { width: 800, height: 600 }],
  ['display gone', { x: 3000, y: 100, width: 800, height: 600 }, { width: 800, height: 600 }],
])('%s', (_case, stored, placement) => {
  expect(clampWindowToVisibleArea(stored, defaultSize, workAreas)).toEqual(
    placement === 'as stored' ? stored : placement,
  );
});
