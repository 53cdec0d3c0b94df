import path from 'node:path';
import { uniq } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { findSidecars } from '../../common/library/sidecars.ts';
import { broadcastMarks } from '../folders/index.ts';
import { getFileEntries, getFilesDirectlyInside, getPersistedFilesByFolder } from '../store/index.ts';
import { getShowJpegSidecars, takeShownJpegSidecars } from './sidecarSetting.ts';

/**
 * Has windows show listed sidecars that were hidden, and hide those that were shown: when the setting has changed since
 * the last scan of the root, or when RAW files have left it.
 */
export async function showSidecars(root: string, leftFiles: readonly string[]): Promise<void> {
  const isShown = getShowJpegSidecars();
  const wasShown = takeShownJpegSidecars(root);
  if (isShown === wasShown && leftFiles.length === 0) return;
  const listed = isShown === wasShown ? besideThem(leftFiles) : getPersistedFilesByFolder(root);
  const filePaths = listed.map(({ filePath }) => filePath);
  const hidden = new Set(findSidecars(filePaths, isShown));
  const wereHidden = new Set(findSidecars([...filePaths, ...leftFiles], wasShown));

  const shown = filePaths.filter((filePath) => wereHidden.has(filePath) && !hidden.has(filePath));
  const vanished = [...hidden].filter((filePath) => !wereHidden.has(filePath));
  if (vanished.length > 0) broadcastAll('onFilesRemovedBatch', vanished);
  if (shown.length > 0) broadcastAll('onFilesFoundBatch', getFileEntries(shown));
  await broadcastMarks(shown);
}

const besideThem = (filePaths: readonly string[]) =>
  uniq(filePaths.map((filePath) => path.dirname(filePath))).flatMap(getFilesDirectlyInside);
