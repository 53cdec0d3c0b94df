import { lstat } from 'node:fs/promises';
import path from 'node:path';
import { broadcastAll } from '../../bridge/main/index.ts';
import { hasErrorCode } from '../../common/base/errors.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import type { ManagedFolder } from '../../common/library/folders.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import {
  deletePersistedFiles,
  getFilesDirectlyInside,
  getManagedFolderAt,
  inTransaction,
  moveKeptRecords,
  type SeenFile,
  upsertManagedFolder,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { broadcastMarks, watchFileLuts } from './broadcasts.ts';
import type { FolderMarker } from './marker.ts';

// "Inbox" is renamed to "May", and a new "Inbox" is begun; or a second card has the folders of the first. What is stored
// for the one folder must not be applied to the other's photos of the same names. So it is parked under the folder's id
// until that folder is met again.

/** A virtual path under which records are parked. It does not exist on disk. */
const parkingFolder = () => path.join(userDataFolder(), 'replaced');

export const isParked = ({ folderPath }: ManagedFolder) => hasPathPrefix(folderPath, parkingFolder());

/**
 * Makes room for the folder that is at the path now, with the marker that it has brought along, if any. Answers whether
 * there was something in the way.
 */
export async function parkReplacedFolder(folderPath: string, marker: FolderMarker | null): Promise<boolean> {
  const before = getManagedFolderAt(folderPath);
  if (!before || !(await isReplaced(before, marker))) return false;
  await parkFolder(before);
  return true;
}

/** Its photos get everything back when a scan meets the folder, be it at the same path. */
export async function parkFolder({ folderId, folderPath }: ManagedFolder): Promise<void> {
  const parkedPath = path.join(parkingFolder(), folderId);
  const filePaths = getFilesDirectlyInside(folderPath).map(({ filePath }) => filePath);
  const broadcastLutChanges = watchFileLuts();
  inTransaction(() => {
    moveKeptRecords(folderPath, parkedPath, true);
    deletePersistedFiles(filePaths);
    upsertManagedFolder(folderId, parkedPath);
  });
  broadcastAll('onFilesRemovedBatch', filePaths);
  // Otherwise windows show them for the new photos.
  for (const filePath of filePaths)
    broadcastAll('onThumbnailGenerated', { filePath, success: false, thumbPath: null });
  await broadcastMarks(filePaths);
  broadcastLutChanges();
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
  return files.length > 0 || marker !== null;
}

/** True when in doubt: only a file that is surely gone, or surely another, proves that the folder was replaced. */
async function isStillThere({ filePath, fileSize, mtime }: SeenFile, hasTimes: boolean): Promise<boolean> {
  try {
    return sameSourceVersion(await lstat(filePath), fileSize, hasTimes ? mtime : null);
  } catch (error) {
    return !hasErrorCode(error, 'ENOENT');
  }
}
