/*
 * Sets the time until a still developed ahead is ready against a bare fetch and upload, both
 * medians of one run.
 */
import { timeEditor } from './editorRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Editor: key to 45 MP that were developed ahead',
  against: 'a bare fetch and upload',
  atMost: 1.3,
  async measure() {
    const { developed, bareFetchAndUpload } = await timeEditor();
    return { seconds: developed, referenceSeconds: bareFetchAndUpload };
  },
};
