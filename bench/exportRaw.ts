/*
 * Sets the export of a single 24-megapixel file against the sum of its bare steps, without the
 * writing of the file.
 */
import { timeExports } from './exportRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Exporting a RAW file of 24 MP as a full-size JPEG',
  against: 'a bare decode, draw and encode',
  atMost: 1.3,
  async measure() {
    const { bare, items } = await timeExports({ megapixels: 24, count: 1 });
    // If no item comes back, the time is NaN and not a zero that would look fast.
    return {
      seconds: items[0]?.seconds ?? Number.NaN,
      referenceSeconds: bare.decode + bare.draw + bare.encode,
    };
  },
};
