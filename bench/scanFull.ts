/*
 * Reports the first, full scan from timeScans, against the same find reference as the repeated
 * one.
 */
import type { Figure } from './figure.ts';
import { timeScans } from './photoFolder.ts';

export const figure: Figure = {
  name: 'Scan 100,000 files for the first time',
  against: 'find',
  atMost: 3,
  async measure() {
    const { full, find } = await timeScans();
    return { seconds: full, referenceSeconds: find };
  },
};
