import path from 'node:path';
import { broadcastAll } from '../../bridge/main/index.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import type { ManagedFolder } from '../../common/library/folders.ts';
import {
  deletePersistedFiles,
  getFilesDirectlyInside,
  getKnownFilesOf,
  getManagedFolderAt,
  getManagedFolderById,
  inTransaction,
  moveKeptRecords,
  upsertManagedFolder,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { broadcastMarks, watchFileLuts } from './broadcasts.ts';
import { hasHeldOtherCards } from './foreignVolume.ts';
import type { FolderMarker } from './marker.ts';
import { isAnotherCardAt } from './rootProof.ts';
import { findSamePhotos } from './samePhotos.ts';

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
  const staying = before && (await photosLeftBy(before, marker));
  if (!staying) return false;
  await parkFolder(before, staying);
  return true;
}

/**
 * Its photos get everything back when a scan meets the folder, be it at the same path. Those that stay at the path keep
 * what is stored for them.
 */
export async function parkFolder(
  { folderId, folderPath }: ManagedFolder,
  staying: ReadonlySet<string> = new Set(),
): Promise<void> {
  // The scan of another root can have met it elsewhere by now.
  if (getManagedFolderById(folderId)?.folderPath !== folderPath) return;
  const parkedPath = path.join(parkingFolder(), folderId);
  const filePaths = getFilesDirectlyInside(folderPath)
    .map(({ filePath }) => filePath)
    .filter((filePath) => !staying.has(filePath));
  const broadcastLutChanges = watchFileLuts();
  inTransaction(() => {
    moveKeptRecords(folderPath, parkedPath, true, staying);
    deletePersistedFiles(filePaths);
    upsertManagedFolder(folderId, parkedPath);
  });
  broadcastAll('onFilesRemovedBatch', filePaths);
  // Otherwise windows show them for the new photos.
  for (const filePath of filePaths)
    broadcastAll('onThumbnailGenerated', { filePath, success: false, thumbPath: null, preRotated: false });
  await broadcastMarks(filePaths);
  broadcastLutChanges();
}

/**
 * Null while the known folder is at its path, where this marker was found. When another is there, those of its photos that
 * are there too: some may have been moved back.
 */
export async function photosLeftBy(
  { folderId, folderPath }: ManagedFolder,
  marker: FolderMarker | null,
): Promise<ReadonlySet<string> | null> {
  if (marker?.folderId === folderId) return null;
  const met = marker && getManagedFolderById(marker.folderId);
  // Cameras can write the same photos to two cards.
  if ((met && isParked(met) && hasHeldOtherCards(folderPath)) || (await isAnotherCardAt(folderPath)))
    return new Set();
  const photos = getKnownFilesOf(folderPath);
  if (photos.length === 0) return marker && new Set();
  const { same, isWhole } = await findSamePhotos(folderPath, photos, !met);
  if (isWhole) return null;
  // A folder that is known has its own records of all its photos.
  return met ? new Set() : same;
}
