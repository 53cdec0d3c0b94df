/*
 * Sets the time from the last repeat of a held key against the bare decode of the same viewer
 * measurement.
 */
import type { Figure } from './figure.ts';
import { timeViewer } from './viewerRun.ts';

export const figure: Figure = {
  name: 'Viewer: release of a held key to the picture',
  against: 'a bare fetch and decode',
  atMost: 1.5,
  async measure() {
    const { afterHeldKey, bareDecode } = await timeViewer();
    return { seconds: afterHeldKey, referenceSeconds: bareDecode };
  },
};
