/*
 * Reports the removal time from the run that timeRemoval makes once and keeps.
 */
import type { Figure } from './figure.ts';
import { timeRemoval } from './rootRemoval.ts';

export const figure: Figure = {
  name: 'Remove a root of 50,000 files',
  atMost: 3,
  async measure() {
    const { removal } = await timeRemoval();
    return { seconds: removal };
  },
};
