import { foldName } from '../../common/base/paths.ts';
import type { PersistedFolder } from '../../common/library/folders.ts';
import { getManagedFolderAt, getPersistedFolders, updateFolderVolumeUUID } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { getMountPoint, readVolumes } from '../volumes/index.ts';
import { readFolderMarker } from './marker.ts';
import { acceptCard, isOnAnotherVolume } from './rootProof.ts';
import { deleteRootSettings } from './rootSettings.ts';

/**
 * Whoever gets a new computer, or has a backup restored, has the library and the folders beside it on another disk than
 * before. That one is their own from then on, and whatever was noted about foreign ones does not hold.
 */
export async function acceptLibraryDisk(): Promise<void> {
  const volumes = await readVolumes();
  for (const root of getPersistedFolders()) {
    const identity = volumes.getVolumeUUID(root.folderPath);
    if (!identity || !isOnAnotherVolume(root, volumes) || !(await cameWithLibrary(root))) continue;
    updateFolderVolumeUUID(root.folderPath, identity);
    deleteRootSettings(root);
    acceptCard(root);
  }
}

/** By its marker: a new computer has an empty folder for pictures, too, while the photos may still be on the old one. */
export async function cameWithLibrary({ folderPath }: PersistedFolder): Promise<boolean> {
  if (foldName(getMountPoint(folderPath)) !== foldName(getMountPoint(userDataFolder()))) return false;
  const marker = await readFolderMarker(folderPath);
  return marker?.folderId === getManagedFolderAt(folderPath)?.folderId;
}
