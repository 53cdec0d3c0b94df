/*
 * Picks the `fetchedAhead` time out of the viewer measurement that `timeViewer` shares.
 */
import type { Figure } from './figure.ts';
import { timeViewer } from './viewerRun.ts';

export const figure: Figure = {
  name: 'Viewer: key to a picture that was fetched ahead',
  atMost: 0.05,
  measure: async () => ({ seconds: (await timeViewer()).fetchedAhead }),
};
