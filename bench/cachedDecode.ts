/*
 * Sets `cached` against `bare`, two times that come from one and the same run with 24 megapixels.
 */
import type { Figure } from './figure.ts';
import { decodeInWindow } from './rawRun.ts';

export const figure: Figure = {
  name: '24 MP from the decode cache, without a process',
  against: 'the browser for as many bytes',
  atMost: 1.6,
  async measure() {
    const { cached, bare } = await decodeInWindow(24);
    return { seconds: cached, referenceSeconds: bare };
  },
};
