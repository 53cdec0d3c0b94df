import { haveSameItems } from '../../../common/base/memoize.ts';
import { listCriteriaOf } from '../list/index.ts';
import type { FileStore } from './fileStore.ts';
import { currentPathOf } from './viewer.ts';

/**
 * In a list that is sorted by stars, a file that has just got stars keeps its place until the user goes on to another
 * file or chooses another list. Otherwise each star would carry the file away.
 */
export function settleRatings(state: FileStore, before: FileStore): Partial<FileStore> {
  const { fileRatings, settledRatings } = state;
  const isWaiting = fileRatings !== settledRatings && haveSameItems(placeOf(state), placeOf(before));
  return isWaiting && (fileRatings === before.fileRatings || isOnlyOfSelected(state))
    ? {}
    : { settledRatings: fileRatings };
}

const placeOf = (state: FileStore) => [currentPathOf(state), ...listCriteriaOf(state)];

const isOnlyOfSelected = (state: FileStore) =>
  state.fileRatings
    .changedSince(state.settledRatings)
    ?.every((path) => path === currentPathOf(state) || state.selectedFiles.has(path));
