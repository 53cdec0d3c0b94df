/*
 * Reports the `stop` time that timeCardImport measures, in seconds and without a reference.
 */
import { timeCardImport } from './cardOfPhotos.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Stop the plan of a known card for a new one',
  atMost: 0.1,
  async measure() {
    const { stop } = await timeCardImport();
    return { seconds: stop };
  },
};
