import { expect, it, vi } from 'vitest';
import type { LibraryRecords } from '../../../common/library/libraryLoad.ts';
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
      inTurn(() => ({ ...records, ratings: { ...stored } }) as unknown as LibraryRecords),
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
