import {
  addPersistedFolder,
  deleteDerivedFiles,
  getPersistedFolders,
  removePersistedFolder,
  updateFolderVolumeUUID,
} from '../store/index.ts';
import { readVolumes } from '../volumes/index.ts';
import { ensureManagedFolderForPath } from './follow.ts';
import { rememberForeignVolume } from './foreignVolume.ts';
import { deleteFolderMarkers } from './marker.ts';
import { acceptCard, isOnAnotherVolume } from './rootProof.ts';
import { deleteRootSettings } from './rootSettings.ts';

const rootAt = (path: string) => getPersistedFolders().find(({ folderPath }) => folderPath === path);

/** Makes a folder a root of the library. For one that is a root already, the volume that is there now counts. */
export async function addRoot(folderPath: string): Promise<void> {
  addPersistedFolder(folderPath);
  const [volumes] = await Promise.all([readVolumes(), ensureManagedFolderForPath(folderPath, folderPath)]);
  const root = rootAt(folderPath);
  if (!root) return;
  const identity = volumes.getVolumeUUID(folderPath);
  if (isOnAnotherVolume(root, volumes)) rememberForeignVolume(root);
  if (identity) updateFolderVolumeUUID(folderPath, identity);
  acceptCard(root);
}

/**
 * Removes a root at the user's wish, with all that is stored for its files, and answers their paths. What was made from
 * them goes later. A window can ask for one that has just moved: then nothing goes.
 */
export function removeRoot(folderPath: string): string[] {
  const root = rootAt(folderPath);
  if (!root) return [];
  const filePaths = forgetRoot(folderPath);
  deleteRootSettings(root);
  return filePaths;
}

/** Forgets what is stored for the files of a root, which need not be registered any more. Answers their paths. */
export function forgetRoot(folderPath: string): string[] {
  const { files, managedFolders } = removePersistedFolder(folderPath);
  setImmediate(() => {
    // The library may be closed before all markers are gone.
    deleteFolderMarkers(managedFolders).catch((error) =>
      console.warn(`[folders] markers remain in ${folderPath}:`, error),
    );
    void deleteDerivedFiles(files);
  });
  return files.map(({ filePath }) => filePath);
}
