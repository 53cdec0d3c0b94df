import { setImmediate as nextTurn } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { broadcastAll } from '../../bridge/main/index.ts';
import { lotsOf } from '../../common/base/lotsOf.ts';
import {
  getAllEditVariants,
  getAllMediaAutoStackOverrides,
  getAllMediaStacks,
  getColorLabel,
  getCustomTagAssignmentsForFile,
  getEditParams,
  getFileLuts,
  getRating,
} from '../store/index.ts';

/** So many files are told of in one turn of the event loop. */
const LOT = 50;

/**
 * Tells the windows what the user has done with files: when they are back, since windows have dropped it with them, or
 * when other files are in their places now.
 */
export async function tellOfMarks(filePaths: readonly string[]): Promise<void> {
  if (filePaths.length === 0) return;
  for (const lot of lotsOf(filePaths, LOT)) {
    tellOfLot(lot);
    await nextTurn();
  }
  broadcastAll('onMediaStacksUpdated', {
    mediaStacks: getAllMediaStacks(),
    mediaAutoStackOverrides: getAllMediaAutoStackOverrides(),
  });
  broadcastAll('onEditVariantsUpdated', { editVariants: getAllEditVariants() });
}

function tellOfLot(lot: readonly string[]): void {
  for (const [rating, filePaths] of Map.groupBy(lot, getRating))
    broadcastAll('onRatingUpdated', { filePaths, rating });
  for (const [colorId, filePaths] of Map.groupBy(lot, getColorLabel))
    broadcastAll('onColorLabelUpdated', { filePaths, colorId });
  for (const [tags, filePaths] of Map.groupBy(lot, tagsAsJson)) {
    const tagIds: string[] = JSON.parse(tags);
    if (tagIds.length > 0) broadcastAll('onCustomTagsUpdated', { action: 'add', filePaths, tagIds });
  }
  for (const filePath of lot)
    broadcastAll('onEditParamsUpdated', { filePath, deleted: getEditParams(filePath) === null });
}

const tagsAsJson = (filePath: string) => JSON.stringify(getCustomTagAssignmentsForFile(filePath));

/**
 * Windows store the LUTs of all listed files at once, so one that they don't know of would be lost. Call what it answers
 * when the files have moved.
 */
export function watchFileLuts(): () => void {
  const before = getFileLuts();
  return () => {
    const fileLuts = getFileLuts();
    if (!isDeepStrictEqual(fileLuts, before)) broadcastAll('onFileLutsUpdated', { fileLuts });
  };
}
