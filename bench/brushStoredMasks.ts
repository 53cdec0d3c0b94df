/*
 * Reports `reading` from the brush run: the page's time for ten masks it did not just paint.
 */
import { runBrush } from './brushRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Brush: read ten stored regions of 45 megapixels',
  atMost: 1,
  measure: async () => ({ seconds: (await runBrush()).reading }),
};
