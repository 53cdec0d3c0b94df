/*
 * Writes rectangles as text, four numbers for x, y, w and h, and compares the merged list as a
 * whole, so that the order of the result counts as much as the joined shapes.
 */
import { expect, it } from 'vitest';
import { mergeBrushRepairPixelRects } from './pixelRect.ts';

const rectOf = ([x = 0, y = 0, w = 0, h = 0]: number[]) => ({ x, y, w, h });

it.each([
  ['joins those that touch', '0 0 10 10, 10 0 5 5', '0 0 15 10'],
  ['drops empty ones, and keeps the order of the rest', '50 0 5 5, 9 9 0 5, 0 0 5 5', '50 0 5 5, 0 0 5 5'],
  [
    'joins what only the joined one touches',
    '0 15 2 2, 90 0 5 5, 0 0 20 2, 18 0 2 20',
    '0 0 20 20, 90 0 5 5',
  ],
])('%s', (_what, given, merged) => {
  const rectsOf = (text: string) => text.split(', ').map((rect) => rectOf(rect.split(' ').map(Number)));
  expect(mergeBrushRepairPixelRects(rectsOf(given))).toEqual(rectsOf(merged));
});
