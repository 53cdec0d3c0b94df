import type { Figure } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';
import { slowestFrames } from './scrollByWheel.ts';

export const figure: Figure = {
  name: 'Drag the scroll bar through 100,000 cards, a frame',
  atMost: 0.034,
  measure: async () => ({
    seconds: await besideGrid<number>(slowestFrames('grid.scrollTop = (step / 600) * grid.scrollHeight;')),
  }),
};
