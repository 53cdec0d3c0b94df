/*
 * Reports a hold of the main loop, from the same kept run as the removal time.
 */
import type { Figure } from './figure.ts';
import { timeRemoval } from './rootRemoval.ts';

export const figure: Figure = {
  name: 'Hold the main loop after that, for their thumbnails',
  atMost: 0.1,
  async measure() {
    const { heldLater } = await timeRemoval();
    return { seconds: heldLater };
  },
};
