/*
 * Picks the `thumbnail` time out of the viewer measurement that `timeViewer` shares.
 */
import type { Figure } from './figure.ts';
import { timeViewer } from './viewerRun.ts';

export const figure: Figure = {
  name: 'Viewer: key to the thumbnail of any other',
  atMost: 0.034,
  measure: async () => ({ seconds: (await timeViewer()).thumbnail }),
};
