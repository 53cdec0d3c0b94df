import { isEqual } from 'es-toolkit';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import type { PersistedFolder } from '../../common/library/folders.ts';
import { spelledAsOnDisk } from '../files/index.ts';
import { updateFolderVolumeUUID } from '../store/index.ts';
import {
  listMountedVolumes,
  pathExists,
  readVolumes,
  remountedPath,
  type Volumes,
} from '../volumes/index.ts';
import { followRoot, getRootsAtRest } from './follow.ts';
import { rememberFirstCard } from './rootProof.ts';

export interface RootState {
  folderPath: string;
  isOnline: boolean;
}

/** `isOnline` is undefined for a root that gave no clear answer in time. Its disk may just be waking. */
export type SettledRoot = RootState | { folderPath: string; isOnline: undefined };

/** The ids of roots within reach whose volume could not be identified. No second attempt is made in this run. */
const unidentified = new Set<number>();

/**
 * For how long missing roots are searched for after volumes have come or gone. A volume that was just mounted may not
 * be identified at once, nor may any while the system starts.
 */
const SEARCH_MS = 120_000;
/** The volumes that were mounted at the last look, and the time since which they are the same. */
let lastSeen: { mounted: string[]; since: number } | undefined;

/**
 * Says which roots are within reach, in the user's order. A root whose volume is mounted elsewhere now is followed
 * there, with all that is stored for its files. Identifying volumes takes some seconds at worst: after `limitMs` the
 * roots that need it count as offline, until they are settled again.
 */
export async function settleRoots(limitMs = 60_000): Promise<SettledRoot[]> {
  const roots = await getRootsAtRest();
  const found = await Promise.all(roots.map(({ folderPath }) => pathExists(folderPath)));
  const online = roots.filter((_, index) => found[index] === true);
  for (const root of online) {
    rememberFirstCard(root);
    // When the user has renamed "photos" to "Photos", the old spelling still leads there, but system dialogs answer the
    // new.
    await follow(root.folderPath, await spelledAsOnDisk(root.folderPath));
  }

  const away = roots.filter(({ volumeUUID }, index) => volumeUUID !== null && found[index] === false);
  const moved = away.length > 0 && (await lookForVolumeChanges()) ? away : [];
  const unknown = online.filter(({ id, volumeUUID }) => volumeUUID === null && !unidentified.has(id));
  if (moved.length + unknown.length > 0) {
    const volumes = await withTimeLimit(limitMs, readVolumes());
    if (volumes) {
      for (const root of unknown) identify(root, volumes);
      for (const root of moved) await followVolume(root, volumes);
    }
  }

  const answers = new Map(roots.map(({ folderPath }, index) => [folderPath, found[index]]));
  // A root that was not asked about above was followed to this path, so it is there.
  return (await getRootsAtRest()).map(({ folderPath }) => ({
    folderPath,
    isOnline: answers.has(folderPath) ? answers.get(folderPath) : true,
  }));
}

/**
 * Whether volumes have come or gone in the last minutes. Only then are missing roots searched for: a disk that lies in
 * a drawer would otherwise have the system's tools started again and again.
 */
async function lookForVolumeChanges(): Promise<boolean> {
  const mounted = await listMountedVolumes();
  if (!isEqual(lastSeen?.mounted, mounted)) lastSeen = { mounted, since: performance.now() };
  return lastSeen !== undefined && performance.now() - lastSeen.since < SEARCH_MS;
}

function identify({ id, folderPath }: PersistedFolder, volumes: Volumes): void {
  const identity = volumes.getVolumeUUID(folderPath);
  if (identity) updateFolderVolumeUUID(folderPath, identity);
  else unidentified.add(id);
}

async function followVolume({ folderPath, volumeUUID }: PersistedFolder, volumes: Volumes): Promise<void> {
  const mountPoint = volumeUUID && volumes.findMountPointByUUID(volumeUUID);
  if (!mountPoint) return;
  const newPath = remountedPath(folderPath, mountPoint);
  if (await pathExists(newPath)) await follow(folderPath, newPath);
}

/** A root that can't be followed stays where it was, and never keeps the others from being settled. */
async function follow(folderPath: string, newPath: string): Promise<void> {
  if (newPath === folderPath) return;
  try {
    if (await followRoot(folderPath, newPath)) return;
    console.warn(`[folders] "${folderPath}" is at "${newPath}" now, where the library has other files`);
  } catch (error) {
    console.error(`[folders] "${folderPath}" could not be followed to "${newPath}":`, error);
  }
}
