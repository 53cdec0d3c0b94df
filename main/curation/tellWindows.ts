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
import { listedFiles } from './records.ts';

/** So many files are told of in one turn of the event loop. */
const LOT = 50;

/** Shows files that are back to the windows, which have dropped their marks or know them from the trash. */
export async function tellOfReturned(filePaths: readonly string[]): Promise<void> {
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
  broadcastAll('onFilesFoundBatch', listedFiles(lot));
  for (const [rating, filePaths] of Map.groupBy(lot, getRating))
    if (rating > 0) broadcastAll('onRatingUpdated', { filePaths, rating });
  for (const [colorId, filePaths] of Map.groupBy(lot, getColorLabel))
    if (colorId > 0) broadcastAll('onColorLabelUpdated', { filePaths, colorId });
  for (const filePath of lot) {
    const tagIds = getCustomTagAssignmentsForFile(filePath);
    if (tagIds.length > 0)
      broadcastAll('onCustomTagsUpdated', { action: 'add', filePaths: [filePath], tagIds });
    if (getEditParams(filePath)) broadcastAll('onEditParamsUpdated', { filePath, deleted: false });
  }
}

/**
 * Windows store the LUTs of all files at once. Those of files in the trash would be lost if they didn't know them.
 * Call what it answers when the files have moved.
 */
export function watchFileLuts(): () => void {
  const before = getSetting('fileLuts');
  return () => {
    const now = getSetting('fileLuts');
    if (now && now !== before) broadcastAll('onFileLutsUpdated', { fileLuts: JSON.parse(now) });
  };
}
