/*
 * Jumps down the grid in 600 equal parts of its height, a far longer way per frame than the
 * wheel's 50 pixels. The inserted line uses the loop's own step.
 */
import type { Figures } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';
import { slowestFrames } from './scrollByWheel.ts';

export const figures = {
  scrollByBar: {
    name: 'Drag the scroll bar through 100,000 cards, a frame',
    atMost: 0.034,
    measure: async () => ({
      value: await besideGrid<number>(slowestFrames('grid.scrollTop = (step / 600) * grid.scrollHeight;')),
    }),
  },
} satisfies Figures;
