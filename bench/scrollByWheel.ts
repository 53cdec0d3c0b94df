/*
 * Builds a page script that scrolls for 600 frames and answers a near-worst frame time in seconds.
 * The times are sorted from the longest down and entry 600 / 100 = 6 is taken, so six frames may
 * be slower.
 */
import type { Figures } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';

/** Of a hundred frames, one may take longer. */
export const slowestFrames = (scroll: string) => `
  const times = [];
  for (let step = 1; step <= 600; step++) {
    ${scroll}
    times.push(await frame());
  }
  return times.sort((one, other) => other - one)[times.length / 100] / 1000;`;

export const figures = {
  scrollByWheel: {
    name: 'Scroll 100,000 cards by wheel, a frame',
    atMost: 0.034,
    measure: async () => ({ value: await besideGrid<number>(slowestFrames('grid.scrollTop += 50;')) }),
  },
} satisfies Figures;
