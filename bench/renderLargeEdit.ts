/*
 * Renders one picture of 8256 × 5504 pixels in the application's window. The value is what the
 * render script itself answers, while the memory is watched from outside.
 */
import type { Figures } from './figure.ts';
import { inMegabytes, runRenderer } from './rendererRun.ts';

const MEMORY_LIMIT = 1.5e9;

export const figures = {
  renderLargeEdit: {
    name: '45 MP to 16 bits and JPEG, window under 1.5 GB',
    atMost: 10,
    async measure() {
      const [run] = await runRenderer(['renderLarge', { width: 8256, height: 5504 }]);
      if (!run) throw new Error('Nothing was drawn');
      console.log(`  the window took ${inMegabytes(run.peakMemory)} at most`);
      // The limit on memory is no figure of its own, so exceeding it fails the measurement.
      if (run.peakMemory > MEMORY_LIMIT) throw new Error('The window took too much memory');
      return { value: run.result };
    },
  },
} satisfies Figures;
