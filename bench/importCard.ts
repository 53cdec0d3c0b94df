/*
 * Compares the time to apply a card's import with the reference that timeCardImport measures
 * beside it.
 */
import { timeCardImport } from './cardOfPhotos.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Import a card of 2,000 stills',
  against: 'cp, sync, sha256sum',
  atMost: 1.5,
  async measure() {
    const { apply, reference } = await timeCardImport();
    return { seconds: apply, referenceSeconds: reference };
  },
};
