/*
 * Sets the time to a full picture, thumbnail included, against the bare decode of the same viewer
 * measurement.
 */
import type { Figure } from './figure.ts';
import { timeViewer } from './viewerRun.ts';

export const figure: Figure = {
  name: 'Viewer: key to a picture that was not fetched',
  against: 'a bare fetch and decode',
  atMost: 1.5,
  async measure() {
    const { picture, bareDecode } = await timeViewer();
    return { seconds: picture, referenceSeconds: bareDecode };
  },
};
