/*
 * Reports the repeated scan from timeScans, with the time of find over the folder as reference.
 */
import type { Figure } from './figure.ts';
import { timeScans } from './photoFolder.ts';

export const figure: Figure = {
  name: 'Scan 100,000 files of which none has changed',
  against: 'find',
  atMost: 2,
  async measure() {
    const { delta, find } = await timeScans();
    return { seconds: delta, referenceSeconds: find };
  },
};
