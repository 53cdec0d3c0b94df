import type { Figures } from './figure.ts';
import { inMegabytes, runRenderer } from './rendererRun.ts';

const size = { width: 1800, height: 1200 };

export const figures = {
  rendersInARow: {
    name: 'memory that 100 renders leave, with no context',
    // If each render left one copy of its picture in memory, the value would be 0.86 GB.
    atMost: 0.06,
    unit: 'GB',
    async measure() {
      // Of three renders, one is cancelled and one fails.
      const [before, after] = await runRenderer(['renderInARow', 30, size], ['renderInARow', 300, size]);
      if (!before || !after) throw new Error('Nothing was drawn');
      console.log(
        `  the window had ${inMegabytes(before.memoryLeft)} before, ${inMegabytes(after.memoryLeft)} after`,
      );
      if (after.result.liveContexts > 0) throw new Error(`${after.result.liveContexts} contexts are left`);
      return { value: Math.max(0, after.memoryLeft - before.memoryLeft) / 1e9 };
    },
  },
} satisfies Figures;
