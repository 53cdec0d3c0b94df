import { timeExports } from './exportRun.ts';
import type { Figure } from './figure.ts';

const MAX_ENCODES = 11;

export const figure: Figure = {
  name: 'Exporting 24 MP under 5 MB',
  against: 'one decode, one draw and eleven encodes',
  atMost: 1.3,
  async measure() {
    const { bare, items } = await timeExports(24, 1, { quality: 'target-size', targetSizeMb: 5 });
    const referenceSeconds = bare.decode + bare.draw + MAX_ENCODES * bare.encode;
    return { seconds: items[0]?.seconds ?? Number.NaN, referenceSeconds };
  },
};
