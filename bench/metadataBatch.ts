/*
 * Sets the time to load the metadata beside that of only reading the files, both from one
 * measurement.
 */
import type { Figure } from './figure.ts';
import { timeMetadataBatch } from './metadataRun.ts';

export const figure: Figure = {
  name: 'Load the metadata of 10,000 RAW stills',
  against: 'reading the files',
  atMost: 2,
  async measure() {
    const { batch, reads } = await timeMetadataBatch();
    return { seconds: batch, referenceSeconds: reads };
  },
};
