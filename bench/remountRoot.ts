import { updateFolderPath } from '../main/store/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { withLargeRoot } from './largeRoot.ts';

export const figure: Figure = {
  name: 'Follow 50,000 files whose disk is mounted elsewhere',
  atMost: 3,
  measure: async () => ({
    seconds: await withLargeRoot((root) =>
      secondsOf(() => updateFolderPath(root, '/Volumes/Photos 1/Archive')),
    ),
  }),
};
