/*
 * Has the page beside the grid rate the same 1,000 paths five times, from 1 to 5, and takes the
 * shortest pass in seconds. The rating differs each time, so no pass merely repeats the one
 * before.
 */
import type { Figures } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';

/** The best of several ratings, since others use the machine too. */
const rate = `
  const filePaths = Array.from({ length: 1000 }, (_, number) => '/Volumes/Photos/Archive/' + number + '.NEF');
  let shortest = Infinity;
  for (let rating = 1; rating <= 5; rating++) {
    const start = performance.now();
    await vexaAPI.setRating(filePaths, rating);
    shortest = Math.min(shortest, performance.now() - start);
  }
  return shortest / 1000;`;

export const figures = {
  rateFiles: {
    name: 'Rate 1,000 files',
    atMost: 0.05,
    measure: async () => ({ value: await besideGrid<number>(rate) }),
  },
} satisfies Figures;
