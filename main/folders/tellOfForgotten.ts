import { broadcastAll } from '../../bridge/main/index.ts';
import { getFileFolderPath } from '../store/index.ts';

/**
 * Has the windows drop files that were forgotten: all at once, since each time they look through the whole library. A
 * scan may have listed some of them again meanwhile.
 */
export function tellOfForgotten(filePaths: readonly string[]): void {
  const gone = filePaths.filter((filePath) => getFileFolderPath(filePath) === null);
  if (gone.length > 0) broadcastAll('onFilesRemovedBatch', gone);
}
