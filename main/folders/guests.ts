import type { PersistedFolder } from '../../common/library/folders.ts';
import { getPersistedFolders } from '../store/index.ts';
import { readVolumes } from '../volumes/index.ts';
import { noteOf, setNote } from './rootNotes.ts';
import { isBareMountPoint, isOnItsVolume } from './rootProof.ts';

// Cards of one camera have the same name, so one can be mounted in the place of another. What a scan lists then, and
// the user marks, lies in a drawer when the root's own card returns, and looks deleted. Nothing tells these files from
// the others, so a root that has had such guests forgets no file any more.

export const hasHadGuests = (root: PersistedFolder) => noteOf(root, 'guests') === 'true';
export const rememberGuests = (root: PersistedFolder) => setNote(root, 'guests', 'true');

/**
 * Finds out whose files a scan is going to list. Call it when the scan begins, since a card can be gone at its end, and
 * then what it answers.
 */
export function watchForGuests(rootFolder: string): (hasListedNewFiles: boolean) => Promise<void> {
  const root = getPersistedFolders().find(({ folderPath }) => folderPath === rootFolder);
  if (!root?.volumeUUID || hasHadGuests(root)) return async () => {};
  const volume = identifyVolume(root);
  return async (hasListedNewFiles) => {
    const whose = await volume;
    if (whose === 'another' || (whose === 'unknown' && hasListedNewFiles)) rememberGuests(root);
  };
}

async function identifyVolume(root: PersistedFolder): Promise<'own' | 'another' | 'unknown'> {
  const volumes = await readVolumes();
  if (isBareMountPoint(root) || isOnItsVolume(root, volumes)) return 'own';
  return volumes.identityOf(root.folderPath) === null ? 'unknown' : 'another';
}
