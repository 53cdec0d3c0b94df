/*
 * Reports the `heal` part of the brush run, as a median in seconds.
 */
import { runBrush } from './brushRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Brush: release to drawing the healed spot',
  atMost: 0.2,
  measure: async () => ({ seconds: (await runBrush()).heal }),
};
