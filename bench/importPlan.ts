/*
 * Reports how long planning a card's import takes, and prints how much it reads of each file.
 */
import { timeCardImport } from './cardOfPhotos.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Plan the import of a new card of 2,000 stills',
  atMost: 3,
  async measure() {
    const { plan, readPerFile } = await timeCardImport();
    console.log(`(the plan reads ${Math.round(readPerFile / 1024)} KiB of a file on average)`);
    return { seconds: plan };
  },
};
