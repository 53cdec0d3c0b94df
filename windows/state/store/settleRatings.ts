import { haveSameItems } from '../../../common/base/memoize.ts';
import { listCriteriaOf } from '../list/index.ts';
import type { FileStore } from './fileStore.ts';

/**
 * In a list that is sorted by stars, the files that the user gives some keep their places until they select another or
 * choose another list. Otherwise each star would carry them away from where they are.
 */
export function settleRatings(state: FileStore, before: FileStore): Partial<FileStore> {
  const { fileRatings, settledRatings } = state;
  const isWaiting = fileRatings !== settledRatings && haveSameItems(placeOf(state), placeOf(before));
  return isWaiting && (fileRatings === before.fileRatings || isOnlyOfSelected(state))
    ? {}
    : { settledRatings: fileRatings };
}

const placeOf = (state: FileStore) => [state.selectedFile?.filePath, ...listCriteriaOf(state)];

const isOnlyOfSelected = ({ fileRatings, settledRatings, selectedFile, selectedFiles }: FileStore) =>
  fileRatings
    .changedSince(settledRatings)
    ?.every((path) => path === selectedFile?.filePath || selectedFiles.has(path));
