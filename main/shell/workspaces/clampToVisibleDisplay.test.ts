import { expect, it } from 'vitest';
import { clampToVisibleDisplay } from './clampToVisibleDisplay.ts';

/** A laptop's display under a menu bar, and a second one to its left. */
const laptop = { id: 1, workArea: { x: 0, y: 25, width: 1440, height: 875 } };
const left = { id: 2, workArea: { x: -1920, y: 0, width: 1920, height: 1080 } };

type Place = [x: number, y: number, w: number, h: number];
const rectangle = ([x, y, w, h]: Place) => ({ x, y, w, h });

it.each<[string, displayId: number, saved: Place, today: Place | 'as saved']>([
  ['on its display', 1, [10, 30, 800, 600], 'as saved'],
  ['on a display that has another id today', 7, [-1900, 0, 800, 600], 'as saved'],
  ['larger than the display, centre inside', 1, [-800, -500, 3000, 2000], 'as saved'],
  ['centre on the last column', 1, [1039, 30, 801, 600], 'as saved'],
  ['centre beyond the last column', 1, [1040, 30, 800, 600], [320, 162, 800, 600]],
  ['centre under the menu bar', 2, [0, -276, 800, 600], [-1360, 240, 800, 600]],
  ['display moved to the other side', 2, [1500, 0, 801, 601], [-1361, 239, 801, 601]],
  ['display gone', 7, [3000, 100, 801, 600], [319, 162, 801, 600]],
  ['display gone, too large for the primary one', 7, [3000, 0, 2000, 1200], [0, 25, 1440, 875]],
  ['display gone, too wide only', 7, [3000, 0, 2000, 600], [0, 162, 1440, 600]],
])('%s', (_case, displayId, saved, today) => {
  const place = clampToVisibleDisplay({ displayId, ...rectangle(saved) }, [left, laptop], laptop);
  expect(place).toEqual(rectangle(today === 'as saved' ? saved : today));
});
