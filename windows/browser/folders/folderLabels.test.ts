/*
 * Runs saveLabel against a stubbed window that already holds one label, and checks both the
 * returned map and the one sent for saving.
 */
import { expect, it } from 'vitest';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { saveLabel } from './folderLabels.ts';

it.each([
  ['/b', ' Best ', { '/a': 'Kyoto', '/b': 'Best' }],
  ['/a', ' ', {}],
])('names %s "%s", and keeps the labels of other folders', async (folder, name, expected) => {
  const { requests } = exampleWindow({
    getFolderLabels: () => ({ '/a': 'Kyoto' }),
    saveFolderLabels: () => {},
  });
  expect(await saveLabel(folder, name)).toEqual(expected);
  // The last request must carry the whole map, since saving replaces all labels at once.
  expect(requests.at(-1)).toEqual(['saveFolderLabels', expected]);
});
