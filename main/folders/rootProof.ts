import { hash } from 'node:crypto';
import { fstatSync, statSync } from 'node:fs';
import { open } from 'node:fs/promises';
import path from 'node:path';
import { hasPathPrefix } from '../../common/base/paths.ts';
import type { ManagedFolder, PersistedFolder } from '../../common/library/folders.ts';
import { rootOf } from '../store/index.ts';
import {
  getMountPoint,
  isBareMountPoint,
  MAC_DATA_VOLUME,
  pathExists,
  readDirectoryDeviceId,
  readVolumes,
  sameVolumeUUID,
  type Volumes,
  volumeSystem,
  WAKE_LIMIT_MS,
} from '../volumes/index.ts';
import { getRootSetting, setRootSetting } from './rootSettings.ts';

/**
 * A root folder that is held open. Meanwhile, the system neither ejects its disk nor mounts another one at its path.
 */
export interface HeldRoot {
  readonly folder: PersistedFolder;
  /** Answers at once: whether the path still leads to the folder that is held, on the same disk. */
  isThere(): boolean;
  release(): Promise<void>;
}

/** Null when the root is out of reach. */
export async function holdRoot(folder: PersistedFolder): Promise<HeldRoot | null> {
  const { folderPath } = folder;
  if (!(await pathExists(folderPath, WAKE_LIMIT_MS)) || (await isBareMountPoint(folder))) return null;
  try {
    const handle = await open(folderPath);
    const isThere = () => {
      try {
        const held = fstatSync(handle.fd, { bigint: true });
        const found = statSync(folderPath, { bigint: true });
        return held.ino === found.ino && held.dev === found.dev;
      } catch {
        return false;
      }
    };
    return { folder, isThere, release: () => handle.close() };
  } catch {
    return null;
  }
}

/** Holds a root open if it is known whose volume is there. `isOwn` says that it is the root's own. Otherwise null. */
export async function holdIdentified(
  folder: PersistedFolder,
): Promise<{ root: HeldRoot; isOwn: boolean } | null> {
  const root = await holdRoot(folder);
  if (!root) return null;
  // A volume without an identity, such as a network share on a Mac, can't be checked further.
  const whose = folder.volumeUUID === null ? 'own' : whoseVolumeIsAt(folder, await readVolumes());
  if (whose !== 'unknown' && root.isThere()) return { root, isOwn: whose === 'own' };
  await root.release();
  return null;
}

/**
 * Holds a root open for writing into it. Null when its disk is not mounted, or when surely another disk is. A disk that
 * can't be identified is accepted.
 */
export async function holdUnlessAway(folder: PersistedFolder): Promise<HeldRoot | null> {
  const { folderPath, volumeUUID } = folder;
  const identity = volumeUUID && (await readVolumes()).getVolumeUUID(folderPath);
  return volumeUUID && identity && !sameVolumeUUID(volumeUUID, identity) ? null : holdRoot(folder);
}

/**
 * Answers `own` if a root lies on the volume on which it was registered, and `another` if another volume is mounted in
 * its place. The answer is `unknown` unless one of the two is certain: a volume that doesn't answer proves nothing.
 */
export function whoseVolumeIsAt(root: PersistedFolder, volumes: Volumes): 'own' | 'another' | 'unknown' {
  const { folderPath, volumeUUID } = root;
  const identity = volumes.getVolumeUUID(folderPath);
  const isIdentified = volumeUUID !== null && identity !== null;
  if (isIdentified && !sameVolumeUUID(volumeUUID, identity)) return 'another';
  if (isFirstCard(root) === false) return 'another';
  return isOnMountedDisk(folderPath) && (isIdentified || !volumes.haveIdentities) ? 'own' : 'unknown';
}

/** Whether a folder lies on the disk that its path suggests. A link or an inner mount can lead to another disk. */
function isOnMountedDisk(folderPath: string): boolean {
  const device = readDirectoryDeviceId(folderPath);
  const mountPoint = getMountPoint(folderPath);
  const mountPoints = mountPoint === '/' ? [mountPoint, MAC_DATA_VOLUME] : [mountPoint];
  return device !== null && mountPoints.some((candidate) => readDirectoryDeviceId(candidate) === device);
}

/** Other volumes can be mounted inside a root. */
export function isFileOnRootMount(root: string, filePath: string): boolean {
  const sameVolume = getMountPoint(filePath).toLowerCase() === getMountPoint(root).toLowerCase();
  return sameVolume && hasPathPrefix(path.normalize(filePath), root);
}

/**
 * Whether the card at a root is the first one that was seen there, and so the root's own. This is asked on Windows,
 * where different cards in the same slot of a card reader can have the same identity. Null when it can't be told.
 */
export function isFirstCard(root: PersistedFolder): boolean | null {
  const first = volumeSystem().platform === 'win32' ? getRootSetting(root, 'card') : null;
  const card = first && cardIn(root);
  return card ? card === first : null;
}

export function rememberFirstCard(root: PersistedFolder): void {
  if (getRootSetting(root, 'card') === null) acceptCard(root);
}

/** Looking at the volumes runs tools of the system, so the answer is kept for this long. Nobody swaps cards faster. */
const SAME_CARD_MS = 2_000;
let lastLook: { device: string; at: number; volumes: Promise<Volumes> } | undefined;

/** The mounted volumes, looked up once for several questions in a row. */
export function volumesWith({ folderPath }: PersistedFolder): Promise<Volumes> {
  const device = `${readDirectoryDeviceId(folderPath)} ${folderPath}`;
  if (device !== lastLook?.device || performance.now() - lastLook.at > SAME_CARD_MS)
    lastLook = { device, at: performance.now(), volumes: readVolumes() };
  return lastLook.volumes;
}

const BY_CARD = 'card:';
/** Whether a folder's id stands for its place on a write-protected card, where it can have no marker. */
export const isNamedByCard = ({ folderId }: ManagedFolder) => folderId.startsWith(BY_CARD);

/**
 * An id for a folder that can have no marker, made from its card's identity and its place on the card. It stays the
 * same until the card is formatted. Null when the card can't be identified.
 */
export async function nameOnCard(folderPath: string): Promise<string | null> {
  const root = rootOf(folderPath);
  const card = root && nameOfVolume(root.folderPath, await volumesWith(root));
  if (!card) return null;
  const place = path.relative(getMountPoint(folderPath), folderPath);
  return BY_CARD + hash('sha256', `${card}|${place}`);
}

/** Names the card or other volume that is mounted where a folder lies. Null when it can't be identified. */
export function nameOfVolume(folderPath: string, volumes: Volumes): string | null {
  const identity = volumes.getVolumeUUID(folderPath);
  const card = volumeSystem().platform === 'win32' ? cardIn({ folderPath: getMountPoint(folderPath) }) : '';
  return identity && `${identity}|${card}`;
}

/** Makes the card that is mounted at a root the one that the root belongs to. */
export function acceptCard(root: PersistedFolder): void {
  const card = cardIn(root);
  if (volumeSystem().platform === 'win32' && card !== null) setRootSetting(root, 'card', card);
}

/**
 * The number of the disk at a root. Windows reads it from the disk, which keeps it until it is formatted. Some ways of
 * asking give 64 bits, others only the lower half, so only that half counts.
 */
function cardIn({ folderPath }: Pick<PersistedFolder, 'folderPath'>): string | null {
  const device = readDirectoryDeviceId(folderPath);
  return device && String(BigInt.asUintN(32, BigInt(device)));
}
