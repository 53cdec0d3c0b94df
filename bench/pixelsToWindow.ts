import type { Figure } from './figure.ts';
import { decodeInWindow } from './rawRun.ts';

export const figure: Figure = {
  name: '24 MP from the end of the helper into the window',
  atMost: 0.8,
  measure: async () => ({ seconds: (await decodeInWindow(24)).afterHelper }),
};
