/*
 * Reports the longest hold of the main loop that timeScans noted, in seconds.
 */
import type { Figure } from './figure.ts';
import { timeScans } from './photoFolder.ts';

export const figure: Figure = {
  name: 'Hold the main loop while 100,000 files are scanned',
  atMost: 0.05,
  async measure() {
    const { held } = await timeScans();
    return { seconds: held };
  },
};
