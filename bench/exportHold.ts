/*
 * Reports `held` from the run of `queueOfTen`, and leaves its other results unused.
 */
import { queueOfTen } from './exportRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Hold the window while an export queue runs',
  atMost: 0.2,
  measure: async () => ({ seconds: (await queueOfTen()).held }),
};
