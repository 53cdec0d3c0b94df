/*
 * Clicks the first card of the grid, then presses the right arrow for up to eleven more. After
 * each press, the script looks once a frame until the file's path is on the page and, unless it is
 * a .MOV, a position that starts with 43. Details that stay away for two seconds fail the run.
 * `besideGrid` has to supply `grid`, `wait` and `frame`.
 */
import type { Figures } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';

/** The median of some presses. Only the stored record of a photograph holds its position, at 43° north. */
const pressArrow = `
  const texts = (kind) => [...document.querySelectorAll(kind)].map(({ textContent }) => textContent);
  const cards = [...grid.querySelectorAll('[data-filepath]')].slice(0, 12);
  cards[0].click();
  await wait(1000);
  const times = [];
  for (const { dataset } of cards.slice(1)) {
    const isShown = () =>
      texts('p').includes(dataset.filepath) &&
      (dataset.filepath.endsWith('.MOV') || texts('span').some((text) => text.startsWith('43.')));
    await frame();
    const start = performance.now();
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', code: 'ArrowRight', bubbles: true }));
    while (!isShown()) {
      if (performance.now() - start > 2000) throw new Error('No details of ' + dataset.filepath);
      await frame();
    }
    times.push(performance.now() - start);
    await wait(200);
  }
  return times.sort((one, other) => one - other)[Math.floor(times.length / 2)] / 1000;`;

export const figures = {
  detailsOfNext: {
    name: 'Press the right arrow, until the details are shown',
    atMost: 0.034,
    // The script has already turned its milliseconds into seconds.
    measure: async () => ({ value: await besideGrid<number>(pressArrow) }),
  },
} satisfies Figures;
