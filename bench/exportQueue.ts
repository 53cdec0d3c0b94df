import { meanBy } from 'es-toolkit';
import { queueOfTen } from './exportRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'An item in an export queue of ten',
  against: 'the longer of decoding, and drawing and writing',
  atMost: 1.2,
  async measure() {
    const { bare, items } = await queueOfTen();
    // Nothing can be decoded ahead for the first.
    const seconds = meanBy(items.slice(1), (item) => item.seconds);
    return { seconds, referenceSeconds: Math.max(bare.decode, bare.draw + bare.encode + bare.write) };
  },
};
