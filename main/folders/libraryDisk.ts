import { foldName } from '../../common/base/paths.ts';
import type { PersistedFolder } from '../../common/library/folders.ts';
import { getManagedFolderAt, getPersistedFolders, updateFolderVolumeUUID } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { getMountPoint, readVolumes } from '../volumes/index.ts';
import { readFolderId } from './marker.ts';
import { acceptCard, whoseVolumeIsAt } from './rootProof.ts';
import { deleteRootSettings } from './rootSettings.ts';

/**
 * Accepts the disk on which the library lies as that of the roots beside it. After a change to a new computer, or from
 * a restored backup, they all lie on another disk than before. What was noted about foreign volumes in these roots is
 * dropped.
 */
export async function acceptLibraryDisk(): Promise<void> {
  const volumes = await readVolumes();
  for (const root of getPersistedFolders()) {
    const identity = volumes.getVolumeUUID(root.folderPath);
    if (!identity || whoseVolumeIsAt(root, volumes) !== 'another' || !(await cameWithLibrary(root))) continue;
    updateFolderVolumeUUID(root.folderPath, identity);
    deleteRootSettings(root);
    acceptCard(root);
  }
}

/**
 * Whether a root has come to its disk together with the library. Its marker tells: a new computer has an empty folder
 * for pictures, too, while the photos may still be on the old one.
 */
export async function cameWithLibrary({ folderPath }: PersistedFolder): Promise<boolean> {
  if (foldName(getMountPoint(folderPath)) !== foldName(getMountPoint(userDataFolder()))) return false;
  const folderId = await readFolderId(folderPath);
  return folderId !== null && folderId === getManagedFolderAt(folderPath)?.folderId;
}
