/*
 * Reports the longest delay of the main loop during one long repair, in seconds.
 */
import type { Figure } from './figure.ts';
import { timeRepair } from './repairRun.ts';

export const figure: Figure = {
  name: 'Hold the main loop while a long stroke heals',
  atMost: 0.05,
  measure: async () => ({ seconds: (await timeRepair('strokeFromCornerToCorner')).held }),
};
