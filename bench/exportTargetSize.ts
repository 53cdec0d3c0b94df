import { timeExports } from './exportRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Exporting 24 MP under 5 MB, without its encodes',
  against: 'one decode, draw and write',
  // If every quality that is tried were drawn anew, it would be about 2.
  atMost: 1.3,
  async measure() {
    const settings = { quality: 'target-size', targetSizeMb: 5 } as const;
    const { bare, items, encoding } = await timeExports({ megapixels: 24, count: 1, settings });
    const seconds = (items[0]?.seconds ?? Number.NaN) - encoding;
    return { seconds, referenceSeconds: bare.decode + bare.draw + bare.write };
  },
};
