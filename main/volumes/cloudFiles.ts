import { type Stats, statSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { once } from 'es-toolkit';
import { getDbPath } from '../store/index.ts';
import { askDisk } from './askDisk.ts';
import { volumeSystem } from './system.ts';

// A cloud service can list files whose content is still to be fetched. Reading one has it fetched.

/** Disks that tell how much room a file takes. The library's own disk does, too. */
const devicesWithBlocks = new Set<number>();
const libraryDevice = once(() => statSync(getDbPath()).dev);

/**
 * Whether a file's content is only in the cloud, so that reading it would have it fetched. On another disk than the
 * library's, the answer is no until a file that takes room has been seen there.
 */
export function isOnlyInCloud({ size, blocks, dev }: Pick<Stats, 'size' | 'blocks' | 'dev'>): boolean {
  if (blocks > 0) devicesWithBlocks.add(dev);
  const isCloudSystem = ['darwin', 'win32'].includes(volumeSystem().platform);
  if (!isCloudSystem || size === 0 || blocks > 0) return false;
  return devicesWithBlocks.has(dev) || dev === libraryDevice();
}

/**
 * Whether a file can be read now without having it fetched from the cloud. Ask this before reading a file for work that
 * nobody waits for.
 */
export async function isContentHere(filePath: string): Promise<boolean> {
  const status = await askDisk(filePath, () => stat(filePath)).catch(() => null);
  return status !== null && !isOnlyInCloud(status);
}
