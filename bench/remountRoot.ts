/*
 * Times how long the store takes to give a large root another path. Only updateFolderPath is
 * timed, not the making of the root.
 */
import { updateFolderPath } from '../main/store/index.ts';
import { type Figures, secondsOf } from './figure.ts';
import { withLargeRoot } from './largeRoot.ts';

export const figures = {
  remountRoot: {
    name: 'Follow 50,000 files whose disk is mounted elsewhere',
    atMost: 3,
    measure: async () => ({
      value: await withLargeRoot((root) =>
        secondsOf(() => updateFolderPath(root, '/Volumes/Photos 1/Archive')),
      ),
    }),
  },
} satisfies Figures;
