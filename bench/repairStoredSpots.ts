/*
 * Times the repair of twenty stored spots, without the warm-up before it.
 */
import type { Figure } from './figure.ts';
import { timeRepair } from './repairRun.ts';

export const figure: Figure = {
  name: 'Repair twenty stored spots in 45 megapixels',
  atMost: 2,
  measure: () => timeRepair('twentyStoredSpots'),
};
