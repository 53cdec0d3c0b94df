/*
 * Reports `hold` from a run of `decodeInWindow` with 45 megapixels, in seconds.
 */
import type { Figure } from './figure.ts';
import { decodeInWindow } from './rawRun.ts';

export const figure: Figure = {
  name: 'Main process held while 45 MP are decoded',
  atMost: 0.05,
  measure: async () => ({ seconds: (await decodeInWindow(45)).hold }),
};
