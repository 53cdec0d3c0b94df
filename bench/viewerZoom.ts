/*
 * Picks the `slowFrame` time out of the viewer measurement that `timeViewer` shares.
 */
import type { Figure } from './figure.ts';
import { timeViewer } from './viewerRun.ts';

export const figure: Figure = {
  name: 'Viewer: zoom and pan 45 megapixels, a frame',
  atMost: 0.017,
  measure: async () => ({ seconds: (await timeViewer()).slowFrame }),
};
