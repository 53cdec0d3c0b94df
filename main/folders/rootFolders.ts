import path from 'node:path';
import {
  addPersistedFolder,
  deleteDerivedFiles,
  getPersistedFolders,
  getRootsMovedFrom,
  handOverRoot,
  removePersistedFolder,
  rootOf,
  updateFolderVolumeUUID,
} from '../store/index.ts';
import { readVolumes } from '../volumes/index.ts';
import { broadcastHandedOver } from './broadcasts.ts';
import { ensureManagedFolderForPath } from './follow.ts';
import { rememberForeignVolume } from './foreignVolume.ts';
import { deleteFolderMarkers } from './marker.ts';
import { acceptCard, whoseVolumeIsAt } from './rootProof.ts';
import { deleteRootSettings } from './rootSettings.ts';

const rootAt = (root: string) => getPersistedFolders().find(({ folderPath }) => folderPath === root);

/** Makes a folder a root of the library. If it is one already, it belongs from then on to the volume mounted there. */
export async function addRoot(folderPath: string): Promise<void> {
  addPersistedFolder(folderPath);
  const [volumes] = await Promise.all([readVolumes(), ensureManagedFolderForPath(folderPath, folderPath)]);
  const root = rootAt(folderPath);
  if (!root) return;
  const identity = volumes.getVolumeUUID(folderPath);
  if (whoseVolumeIsAt(root, volumes) === 'another') rememberForeignVolume(root);
  if (identity) updateFolderVolumeUUID(folderPath, identity);
  acceptCard(root);
}

/**
 * Removes a root at the user's wish, with all that is stored for its files, and answers their paths. Thumbnails and
 * other derived files are deleted later. Does nothing when the root has just moved, of which a window may not have
 * heard yet.
 */
export function removeRoot(folderPath: string): string[] {
  const root = rootAt(folderPath);
  if (!root) return [];
  // While a root is moving, some of its files belong to a second root at the new path.
  const parts = [folderPath, ...getRootsMovedFrom(folderPath)];
  const filePaths = parts.flatMap((part) => forget(part, { withGone: true }));
  deleteRootSettings(root);
  return filePaths;
}

/** Forgets what is stored for the listed files of a root that is not registered any more. Answers their paths. */
export const forgetRoot = (folderPath: string) => forget(folderPath, { withGone: false });

/** The photos of a root inside another stay in the library, with their marks and edits. */
function forget(folderPath: string, options: { withGone: boolean }): string[] {
  const parent = path.dirname(folderPath);
  const outerRoot = parent === folderPath ? undefined : rootOf(parent);
  if (outerRoot) {
    handOverRoot(folderPath, outerRoot.folderPath);
    return [];
  }
  const { files, managedFolders, copies } = removePersistedFolder(folderPath, options);
  setImmediate(() => {
    const later = [
      broadcastHandedOver([...copies.keys()], copies),
      deleteFolderMarkers(managedFolders),
      deleteDerivedFiles(files),
    ];
    // The library may be closed before that is done.
    Promise.all(later).catch((error) => console.warn(`[folders] something remains of ${folderPath}:`, error));
  });
  return files.map(({ filePath }) => filePath);
}
