/*
 * Times how long the list of visible files takes to compute with `sortBy` set to 'date' and the
 * state otherwise unchanged.
 */
import { getCurrentVisibleFiles } from '../windows/state/list/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { bestTime } from './fileListState.ts';

export const figure: Figure = {
  name: 'Sort 100,000 files by capture time',
  atMost: 0.15,
  measure: async () => ({
    seconds: await bestTime((state) => secondsOf(() => getCurrentVisibleFiles({ ...state, sortBy: 'date' }))),
  }),
};
