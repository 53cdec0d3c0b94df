/*
 * Scrolls through a grid of cards to seven resting places and takes the longest wait until the
 * cards in view have their pictures. Each place is reached in 20 steps of 1/200 of the scroll
 * height, so it lies about a tenth further down than the one before, and the last at about 70
 * percent.
 */
import type { Figures } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';

/** The longest of some waits, each at a scroll position where the user has not been. */
const waitAtRest = `
  const isInView = (card) => {
    const { top, bottom } = card.getBoundingClientRect();
    const view = grid.getBoundingClientRect();
    return bottom > view.top && top < view.bottom;
  };
  const hasPicture = (card) => card.querySelector('img')?.complete;
  let longest = 0;
  for (let stop = 1; stop < 8; stop++) {
    for (let step = 0; step < 20; step++) {
      grid.scrollTop += grid.scrollHeight / 200;
      await frame();
    }
    const start = performance.now();
    const cards = () => [...grid.querySelectorAll('article')].filter(isInView);
    while (!cards().every(hasPicture) && performance.now() - start < 5000) await frame();
    longest = Math.max(longest, performance.now() - start);
  }
  return longest / 1000;`;

export const figures = {
  picturesAtRest: {
    name: 'Come to rest among 100,000 cards, until all show',
    atMost: 0.3,
    // A stop whose pictures never come is given up after 5 seconds and counts as such, which is
    // far above the limit.
    measure: async () => ({ value: await besideGrid<number>(waitAtRest) }),
  },
} satisfies Figures;
