/*
 * Compares the time from the helper's answer until the page has 24 MP of pixels with the browser's
 * bare read.
 */
import type { Figure } from './figure.ts';
import { decodeInWindow } from './rawRun.ts';

export const figure: Figure = {
  name: '24 MP from the end of the helper into the window',
  against: 'the browser for as many bytes',
  atMost: 2,
  async measure() {
    const { afterHelper, bare } = await decodeInWindow(24);
    return { seconds: afterHelper, referenceSeconds: bare };
  },
};
