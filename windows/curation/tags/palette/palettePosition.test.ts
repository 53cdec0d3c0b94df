/*
 * Checks how withinWindow limits a dragged position.
 */
import { expect, it } from 'vitest';
import { type Position, withinWindow } from './palettePosition.ts';

// The second row is stopped at 1000 - 280 and 700 - 120. In the last, 250 - 280 is negative, so
// the lower bounds win.
it.each<[wanted: Position, size: [width: number, height: number], position: Position]>([
  [{ x: 300, y: 200 }, [1000, 700], { x: 300, y: 200 }],
  [{ x: 2000, y: 2000 }, [1000, 700], { x: 720, y: 580 }],
  [{ x: -50, y: -50 }, [1000, 700], { x: 8, y: 52 }],
  [{ x: 100, y: 100 }, [250, 150], { x: 8, y: 52 }],
])('dragged to %j in a window of %j, is at %j', (wanted, [width, height], position) => {
  expect(withinWindow(wanted, width, height)).toEqual(position);
});
