/*
 * Times how long the list of visible files takes to compute once a lens is chosen, on the state
 * that `bestTime` hands over.
 */
import { getCurrentVisibleFiles } from '../windows/state/list/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { bestTime } from './fileListState.ts';

export const figure: Figure = {
  name: 'Choose a lens among 100,000 files',
  atMost: 0.06,
  measure: async () => ({
    seconds: await bestTime((state) => {
      // Copies instead of changing the filters in place, so the given state stays as it was.
      const filters = { ...state.filters, lens: ['NIKKOR Z 24-120mm f/4 S'] };
      return secondsOf(() => getCurrentVisibleFiles({ ...state, filters }));
    }),
  }),
};
