/*
 * Reports the `held` time of a card import, in seconds and without a reference.
 */
import { timeCardImport } from './cardOfPhotos.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Hold the main loop while a card is imported',
  atMost: 0.05,
  async measure() {
    const { held } = await timeCardImport();
    return { seconds: held };
  },
};
