import { expect, it, vi } from 'vitest';
import type { FileLutMap, LibraryRecords } from '../../../common/library/libraryLoad.ts';
import { packPaths } from '../../../common/library/packedPaths.ts';
import { subscribeToLibraryEvents } from '../events/libraryEvents.ts';
import { subscribeToOtherWindows } from '../events/multiWindowSync.ts';
import { exampleWindow } from '../testing/exampleWindow.ts';
import { useFileStore } from './fileStore.ts';

const records = {
  colorLabels: {},
  customTags: {},
  fileLuts: {},
  mediaStacks: [],
  mediaAutoStackOverrides: [],
  editVariants: [],
};

it('goes back to what is stored after a failure, but not behind a change that is still on its way', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { getState } = useFileStore;
  const stored: Record<string, number> = { '/a': 1, '/b': 1 };
  // The main process answers in turn. The library is locked at first.
  const waiting: (() => void)[] = [];
  const inTurn = <Answer>(answer: () => Answer) =>
    new Promise<Answer>((resolve, reject) =>
      waiting.push(() => {
        try {
          resolve(answer());
        } catch (error) {
          reject(error);
        }
      }),
    );
  let isLocked = true;
  exampleWindow({
    setRating: ([path = '']: string[], rating: number) =>
      inTurn(() => {
        if (isLocked) throw new Error('database is locked');
        stored[path] = rating;
      }),
    getLibraryRecords: () =>
      inTurn(() => ({ ...records, ratings: packPaths(Object.entries(stored)) }) as unknown as LibraryRecords),
  });
  const answerNext = async () => {
    await vi.waitFor(() => expect(waiting).not.toEqual([]));
    waiting.shift()?.();
  };
  const shown = () => ['/a', '/b'].map((path) => getState().fileRatings.get(path));

  getState().setFileRating(['/a'], 3);
  await answerNext();
  await vi.waitFor(() => expect(waiting).toHaveLength(1));
  getState().setFileRating(['/b'], 5);
  isLocked = false;
  await answerNext();
  await answerNext();
  await answerNext();
  await vi.waitFor(() => expect(shown()).toEqual([1, 5]));
  expect(stored).toEqual({ '/a': 1, '/b': 5 });
});

it.each<[what: string, report: (push: ReturnType<typeof exampleWindow>['push']) => void]>([
  ['ratings from the cloud', (push) => push('onRatingsSyncedFromCloud')],
  ['LUTs from the cloud', (push) => push('onFileLutsSyncedFromCloud')],
  ["another window's LUTs", (push) => push('onFileLutsUpdated', { fileLuts: {} })],
])('shows what the user has just set, though %s come without it', async (_what, report) => {
  const { getState } = useFileStore;
  const stored = { ratings: {}, fileLuts: {} };
  const { push } = exampleWindow({
    getAllRatings: () => stored.ratings,
    getFileLuts: () => stored.fileLuts,
    setRating([path = '']: string[], rating: number) {
      stored.ratings = { [path]: rating };
    },
    saveFileLuts(fileLuts: FileLutMap) {
      stored.fileLuts = fileLuts;
    },
    getLibraryRecords: () =>
      ({
        ...records,
        ...stored,
        ratings: packPaths(Object.entries(stored.ratings)),
      }) as unknown as LibraryRecords,
  });
  const endings = [subscribeToLibraryEvents(), subscribeToOtherWindows()];
  report(push);
  getState().setFileRating(['/b'], 5);
  getState().setFileLut(['/b'], 'b.cube');
  report(push);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([getState().fileRatings.get('/b'), getState().fileLuts.get('/b')]).toEqual([5, 'b.cube']);
  for (const end of endings) end();
});
