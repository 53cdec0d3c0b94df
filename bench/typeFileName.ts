import { getCurrentVisibleFiles } from '../windows/state/list/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { bestTime } from './fileListState.ts';

/** The first letter takes longest: what follows is looked for among the files that it has left. */
export const figure: Figure = {
  name: 'Type the first letter of a name, of 100,000',
  atMost: 1 / 60,
  measure: async () => ({
    seconds: await bestTime((state) => {
      const type = (fileNamePattern: string) =>
        getCurrentVisibleFiles({ ...state, filters: { ...state.filters, fileNamePattern } });
      type('n');
      return secondsOf(() => type('d'));
    }),
  }),
};
