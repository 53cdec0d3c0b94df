import type { Figure } from './figure.ts';
import { inMegabytes, runRenderer } from './rendererRun.ts';

const size = { width: 1800, height: 1200 };
/** If every render kept one copy of its picture, it would be 860 MB. */
const GROWTH_LIMIT = 60e6;

export const figure: Figure = {
  name: '100 renders that leave no context and no memory',
  atMost: 25,
  async measure() {
    // Two in three are broken off.
    const [before, after] = await runRenderer(['renderInARow', 30, size], ['renderInARow', 300, size]);
    if (!before || !after) throw new Error('Nothing was drawn');
    console.log(
      `  the window had ${inMegabytes(before.memoryLeft)} before, ${inMegabytes(after.memoryLeft)} after`,
    );
    if (after.result.liveContexts > 0) throw new Error(`${after.result.liveContexts} contexts are left`);
    if (after.memoryLeft - before.memoryLeft > GROWTH_LIMIT) throw new Error('The window has grown');
    return { seconds: after.seconds };
  },
};
