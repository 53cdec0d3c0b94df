import { setImmediate as nextTurn } from 'node:timers/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import {
  getAllEditVariants,
  getAllMediaAutoStackOverrides,
  getAllMediaStacks,
  getColorLabel,
  getCustomTagAssignmentsForFile,
  getEditParams,
  getRating,
  getSetting,
} from '../store/index.ts';

/** So many files are told of in one turn of the event loop. */
const LOT = 50;

/**
 * Tells the windows what the user has done with files: when they are back, since windows have dropped it with them, or
 * when other files are in their places now.
 */
export async function tellOfMarks(filePaths: readonly string[]): Promise<void> {
  if (filePaths.length === 0) return;
  for (let start = 0; start < filePaths.length; start += LOT) {
    tellOfLot(filePaths.slice(start, start + LOT));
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
  for (const filePath of lot) {
    const tagIds = getCustomTagAssignmentsForFile(filePath);
    if (tagIds.length > 0)
      broadcastAll('onCustomTagsUpdated', { action: 'add', filePaths: [filePath], tagIds });
    broadcastAll('onEditParamsUpdated', { filePath, deleted: getEditParams(filePath) === null });
  }
}

/**
 * Windows store the LUTs of all files at once. Those of files that are out of their sight would be lost if they didn't
 * know them. Call what it answers when the files have moved.
 */
export function watchFileLuts(): () => void {
  const before = getSetting('fileLuts');
  return () => {
    const now = getSetting('fileLuts');
    if (now && now !== before) broadcastAll('onFileLutsUpdated', { fileLuts: JSON.parse(now) });
  };
}
