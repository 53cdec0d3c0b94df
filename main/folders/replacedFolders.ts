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
  noteMissingFiles,
  upsertManagedFolder,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { pathExists } from '../volumes/index.ts';
import { broadcastMarks, watchFileLuts } from './broadcasts.ts';
import { hasHeldOtherCards } from './foreignVolume.ts';
import { type FolderMarker, readFolderMarker } from './marker.ts';
import { isAnotherCardAt } from './rootProof.ts';
import { findSamePhotos } from './samePhotos.ts';

// "Inbox" is renamed to "May", and a new "Inbox" is begun; or a second card has folders of the same names as the first.
// What is stored for the first folder must not be applied to photos of the same names in the second. So it is parked
// under the first folder's id until a scan finds that folder again.

/** A virtual path under which records are parked. It does not exist on disk. */
const parkingFolder = () => path.join(userDataFolder(), 'replaced');

export const isParked = ({ folderPath }: ManagedFolder) => hasPathPrefix(folderPath, parkingFolder());

/**
 * Parks the records of the folder that the library knows at a path, if another folder has taken its place. `marker` is
 * the one that was found there. Answers whether records were parked.
 */
export async function parkReplacedFolder(folderPath: string, marker: FolderMarker | null): Promise<boolean> {
  const before = getManagedFolderAt(folderPath);
  const staying = before && (await photosLeftBy(before, marker));
  if (!staying) return false;
  await parkFolder(before, staying);
  return true;
}

/**
 * Parks what is stored for a folder's photos. They get it back when a scan finds the folder again, even at the same
 * path. Photos that are `staying` at the path keep their records.
 */
export async function parkFolder(
  { folderId, folderPath }: ManagedFolder,
  staying: ReadonlySet<string> = new Set(),
): Promise<void> {
  const isOfCard = hasHeldOtherCards(folderPath) || (await isAnotherCardAt(folderPath));
  // The scan of another root may have found the folder elsewhere meanwhile.
  if (getManagedFolderById(folderId)?.folderPath !== folderPath) return;
  const parkedPath = path.join(parkingFolder(), folderId);
  const filePaths = getFilesDirectlyInside(folderPath)
    .map(({ filePath }) => filePath)
    .filter((filePath) => !staying.has(filePath));
  const broadcastLutChanges = watchFileLuts();
  inTransaction(() => {
    // Missing photos get their marks back wherever they are found. Not so when the folder is on a card: another card
    // can hold the same photos, and must not get these marks.
    if (!isOfCard) noteMissingFiles(filePaths);
    moveKeptRecords(folderPath, parkedPath, true, staying);
    deletePersistedFiles(filePaths);
    upsertManagedFolder(folderId, parkedPath);
  });
  broadcastAll('onFilesRemovedBatch', filePaths);
  // Windows would otherwise show the old thumbnails for the new photos.
  for (const filePath of filePaths)
    broadcastAll('onThumbnailGenerated', { filePath, success: false, thumbPath: null, preRotated: false });
  await broadcastMarks(filePaths);
  broadcastLutChanges();
}

/**
 * Answers null if the known folder is still at its path. If another folder has taken its place, answers those of the
 * known folder's photos that are there all the same, since the user may have moved some back. `marker` is the one that
 * was found at the path.
 */
export async function photosLeftBy(
  known: ManagedFolder,
  marker: FolderMarker | null,
): Promise<ReadonlySet<string> | null> {
  const { folderId, folderPath } = known;
  if (marker?.folderId === folderId) return null;
  const met = marker && getManagedFolderById(marker.folderId);
  // On another card, the same photos prove nothing: cameras can write them to two cards.
  if ((met && isParked(met) && hasHeldOtherCards(folderPath)) || (await isAnotherCardAt(folderPath)))
    return new Set();
  if (met && originOf(met) === originOf(known) && (await hasLeftItsPlace(met))) return new Set();
  const photos = getKnownFilesOf(folderPath);
  if (photos.length === 0) return marker && new Set();
  const { same, isWhole } = await findSamePhotos(folderPath, photos, !met);
  if (isWhole) return null;
  // The folder that has come to the path is known too, and has records of its own for all its photos.
  return met ? new Set() : same;
}

/**
 * Answers the same id for folders that were copied from each other. Their photos look the same, so only their markers
 * tell them apart.
 */
export const originOf = ({ folderId, copyOf }: ManagedFolder) => copyOf ?? folderId;

async function hasLeftItsPlace({ folderId, folderPath }: ManagedFolder): Promise<boolean> {
  // A disk that doesn't answer proves nothing.
  if ((await pathExists(folderPath)) === undefined) return false;
  return (await readFolderMarker(folderPath))?.folderId !== folderId;
}
