import { getCurrentVisibleFiles } from '../windows/state/list/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { bestTime } from './fileListState.ts';

const typed = ['d', 'ds', 'dsc', 'dsc_', 'dsc_1', 'dsc_', 'dsc', '', '桜', '桜_', '桜_*9', '桜_*9.'];

export const figure: Figure = {
  name: 'Longest wait for a key, naming one of 100,000',
  atMost: 1 / 60,
  measure: async () => ({
    seconds: await bestTime(async (state) => {
      let longest = 0;
      for (const fileNamePattern of typed) {
        const filters = { ...state.filters, fileNamePattern };
        longest = Math.max(longest, await secondsOf(() => getCurrentVisibleFiles({ ...state, filters })));
      }
      return longest;
    }),
  }),
};
