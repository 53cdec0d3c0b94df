import { sumBy } from 'es-toolkit';
import { bareSecondsOf, timeExports } from './exportRun.ts';
import type { Figure } from './figure.ts';
import { inMegabytes } from './rendererRun.ts';

const COUNT = 50;
/** Two decodes that wait for the garbage collector. If every item kept its own, it would be 8 GB. */
const GROWTH_LIMIT = 550e6;

export const figure: Figure = {
  name: '50 exports of 45 MP with level memory',
  against: 'their bare decodes, draws and encodes',
  atMost: 1.3,
  async measure() {
    const run = await timeExports(45, COUNT);
    const mostOf = (start: number) =>
      Math.max(...run.items.slice(start, start + 10).map(({ memory }) => memory));
    // The cache of decodes fills during the first ten.
    const [early, late] = [mostOf(10), mostOf(COUNT - 10)];
    console.log(`  window and main process had ${inMegabytes(early)} early, ${inMegabytes(late)} late`);
    if (late - early > GROWTH_LIMIT) throw new Error('The memory has grown');
    return {
      seconds: sumBy(run.items, (item) => item.seconds),
      referenceSeconds: COUNT * bareSecondsOf(run),
    };
  },
};
