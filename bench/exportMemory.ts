import { timeExports } from './exportRun.ts';
import type { Figures } from './figure.ts';
import { inMegabytes } from './rendererRun.ts';

const COUNT = 50;
/** Developing all of them would take minutes. */
const isJpeg = (index: number) => index % 5 > 0;

export const figures = {
  exportMemory: {
    name: `Growth of memory over ${COUNT} exports of 45 MP`,
    // Room for two developed pictures that wait for the garbage collector. If the developed picture of every RAW file
    // were kept, memory would grow by 1.6 GB.
    atMost: 0.55,
    unit: 'GB',
    async measure() {
      const settings = { quality: 'compressed' } as const;
      const { items } = await timeExports({ megapixels: 45, count: COUNT, settings, isJpeg });
      const mostOf = (start: number) =>
        Math.max(...items.slice(start, start + 10).map(({ memory }) => memory));
      // The cache of developed pictures fills up during the first ten exports.
      const [early, late] = [mostOf(10), mostOf(COUNT - 10)];
      console.log(`  window and main process had ${inMegabytes(early)} early, ${inMegabytes(late)} late`);
      return { value: Math.max(0, late - early) / 1e9 };
    },
  },
} satisfies Figures;
