import type { PersistedFolder } from '../../common/library/folders.ts';
import { getPersistedFolders, rootOf } from '../store/index.ts';
import { isBareMountPoint, pathExists, readVolumes } from '../volumes/index.ts';
import { cameWithLibrary } from './libraryDisk.ts';
import { isFirstCard, nameOfVolume, rememberFirstCard, volumesWith, whoseVolumeIsAt } from './rootProof.ts';
import { getRootSetting, setRootSetting } from './rootSettings.ts';

// Cards of one camera have the same name, so one can be mounted at the path of another. Files that a scan lists
// from such a foreign volume look deleted once the root's own card is back, and can't be distinguished from files that
// really are. So missing files are never removed from a root that has had a foreign volume.

export const hasHadForeignVolume = (root: PersistedFolder) =>
  getRootSetting(root, 'foreignVolume') === 'true';
export const rememberForeignVolume = (root: PersistedFolder) => setRootSetting(root, 'foreignVolume', 'true');

/**
 * Names the card that is mounted at a folder's root in place of the root's own. Null when there is none, or when no scan has
 * noted one there.
 */
export async function nameOfForeignVolume(folderPath: string): Promise<string | null> {
  const root = rootOf(folderPath);
  if (!root?.volumeUUID || !hasHadForeignVolume(root) || !(await pathExists(root.folderPath))) return null;
  const volumes = await volumesWith(root);
  return whoseVolumeIsAt(root, volumes) === 'another' ? nameOfVolume(root.folderPath, volumes) : null;
}

/**
 * Checks which volume a scan is about to read. Call it when the scan begins, since the card may be gone by its end, and
 * call the returned function when the scan ends.
 */
export function watchForForeignVolume(rootFolder: string): (hasListedNewFiles: boolean) => Promise<void> {
  const root = getPersistedFolders().find(({ folderPath }) => folderPath === rootFolder);
  if (!root?.volumeUUID || hasHadForeignVolume(root)) return async () => {};
  const volume = identifyVolume(root);
  return async (hasListedNewFiles) => {
    let whose = await volume;
    // The first look can have timed out on a disk that was still waking.
    if (whose === 'unknown' && hasListedNewFiles) whose = await identifyVolume(root);
    if (whose === 'another') rememberForeignVolume(root);
  };
}

/**
 * Roots that were found on their own volumes in this run. On Windows, the number of the disk then tells whether it is
 * still the same one, without starting the system's tools again.
 */
const identified = new Set<string>();

async function identifyVolume(root: PersistedFolder): Promise<'own' | 'another' | 'unknown'> {
  const key = `${root.id} ${root.volumeUUID}`;
  if (identified.has(key) && isFirstCard(root)) return 'own';
  const volumes = await readVolumes();
  if (await isBareMountPoint(root)) return 'own';
  const whose = whoseVolumeIsAt(root, volumes);
  if (whose === 'own') {
    identified.add(key);
    rememberFirstCard(root);
  }
  return whose === 'another' && (await cameWithLibrary(root)) ? 'own' : whose;
}
