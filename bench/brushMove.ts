/*
 * Reports the median `move` of the brush run, with a limit of 8 milliseconds.
 */
import { runBrush } from './brushRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Brush: a move of the largest brush, 45 MP',
  atMost: 0.008,
  measure: async () => ({ seconds: (await runBrush()).move }),
};
