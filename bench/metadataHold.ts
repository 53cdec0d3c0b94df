/*
 * Takes only the longest delay of the event loop from the measurement and leaves its durations
 * aside.
 */
import type { Figure } from './figure.ts';
import { timeMetadataBatch } from './metadataRun.ts';

export const figure: Figure = {
  name: 'Hold the main loop while 10,000 records load',
  atMost: 0.05,
  async measure() {
    const { held } = await timeMetadataBatch();
    return { seconds: held };
  },
};
