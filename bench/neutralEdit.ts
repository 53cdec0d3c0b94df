/*
 * Has the renderer time a neutral edit at 6000 by 4000 pixels and reports its seconds beside the
 * reference from the same run. An empty answer throws instead of counting as a time.
 */
import type { Figures } from './figure.ts';
import { runRenderer } from './rendererRun.ts';

export const figures = {
  neutralEdit: {
    name: '10 draws of a neutral edit, 24 megapixels',
    against: 'a copying shader',
    atMost: 4,
    async measure() {
      const [run] = await runRenderer(['timeNeutralEdit', { width: 6000, height: 4000 }]);
      if (!run) throw new Error('Nothing was drawn');
      return { value: run.result.seconds, reference: run.result.referenceSeconds };
    },
  },
} satisfies Figures;
