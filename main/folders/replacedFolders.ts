import { lstat } from 'node:fs/promises';
import path from 'node:path';
import { broadcastAll } from '../../bridge/main/index.ts';
import { isAtOrUnder } from '../../common/base/paths.ts';
import type { ManagedFolder } from '../../common/library/folders.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import {
  deletePersistedFiles,
  getFilesDirectlyInside,
  getManagedFoldersByPrefix,
  inTransaction,
  moveRecords,
  type SeenFile,
  upsertManagedFolder,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import type { FolderMarker } from './marker.ts';
import { tellOfMarks, watchFileLuts } from './tellOfMarks.ts';

// "Inbox" is renamed to "May", and a new "Inbox" is begun; or a second card has the folders of the first. What is stored
// for the one folder must not fall to the other's photos of the same names. So it is put aside, under the folder's id,
// until that folder is met again.

/** No folder is there. */
const aside = () => path.join(userDataFolder(), 'replaced');

export const isAside = ({ folderPath }: ManagedFolder) => isAtOrUnder(folderPath, aside());

/**
 * Makes room for the folder that is at the path now, with the marker that it has brought along, if any. Answers whether
 * there was something in the way.
 */
export async function setReplacedAside(folderPath: string, marker: FolderMarker | null): Promise<boolean> {
  const before = getManagedFoldersByPrefix(folderPath).find((folder) => folder.folderPath === folderPath);
  if (!before || !(await isReplaced(before, marker))) return false;
  const place = path.join(aside(), before.folderId);
  const filePaths = getFilesDirectlyInside(folderPath).map(({ filePath }) => filePath);
  const tellOfFileLuts = watchFileLuts();
  inTransaction(() => {
    moveRecords(new Map(filePaths.map((filePath) => [filePath, path.join(place, path.basename(filePath))])));
    deletePersistedFiles(filePaths);
    upsertManagedFolder(before.folderId, place);
  });
  broadcastAll('onFilesRemovedBatch', filePaths);
  // Otherwise windows show them for the new photos.
  for (const filePath of filePaths)
    broadcastAll('onThumbnailGenerated', { filePath, success: false, thumbPath: null });
  await tellOfMarks(filePaths);
  tellOfFileLuts();
  return true;
}

/**
 * Whether another folder than the known one is at its path, where this marker was found. One without a marker can also
 * be the same: then some files are still there, though maybe with other times, as from a backup.
 */
export async function isReplaced(
  { folderId, folderPath }: ManagedFolder,
  marker: FolderMarker | null,
): Promise<boolean> {
  if (marker?.folderId === folderId) return false;
  const files = getFilesDirectlyInside(folderPath);
  for (const file of files) if (await isStillThere(file, marker !== null)) return false;
  return files.length > 0;
}

/** In doubt it is: only what is surely gone or another file tells of a new folder. */
async function isStillThere({ filePath, fileSize, mtime }: SeenFile, hasTimes: boolean): Promise<boolean> {
  try {
    return sameSourceVersion(await lstat(filePath), fileSize, hasTimes ? mtime : null);
  } catch (error) {
    return !(error instanceof Error && 'code' in error && error.code === 'ENOENT');
  }
}
