/*
 * Reports the `memory` part of the brush run; gigabytes pass through the `seconds` field here.
 */
import { runBrush } from './brushRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Brush: memory for ten regions in 45 megapixels',
  atMost: 0.3,
  unit: 'GB',
  measure: async () => ({ seconds: (await runBrush()).memory }),
};
