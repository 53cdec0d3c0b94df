import type { Stats } from 'node:fs';
import { lstat, stat } from 'node:fs/promises';
import path from 'node:path';
import type { TransferChannel, TransferChannelPlan } from '../../common/organize/transfer.ts';
import { computeFileSha256 } from '../files/index.ts';
import { getCachedEntryReadOnly, getDestHash, isMarked } from '../store/index.ts';
import { getOrComputeHash } from './destHashes.ts';

/** Shared by the channels of one file, so that it is read once at most. */
export interface SourceHashCache {
  value: string | null;
}

interface SourceToPlan {
  sourcePath: string;
  /** "2024/05" */
  yyyymm: string;
  hash: SourceHashCache;
}

/**
 * Finds the name that a file gets in its month's folder: its own, or else the first numbered one that is free, unless
 * the file is there already under one of them. Fails when it can't be compared with a file that is there.
 */
export async function planChannel(
  channel: TransferChannel,
  destFolder: string,
  source: SourceToPlan,
  signal?: AbortSignal,
): Promise<TransferChannelPlan> {
  const { sourcePath, yyyymm } = source;
  const { name, ext } = path.parse(sourcePath);
  const action = channel === 'drive' ? 'move' : 'copy';
  for (let number = 1; ; number++) {
    const destPath = path.resolve(destFolder, yyyymm, number === 1 ? name + ext : `${name}_${number}${ext}`);
    const taken = await statusOfName(destPath);
    if (!taken) {
      if (await isKeptForAnother(source, destPath, signal)) continue;
      return { channel, destPath, yyyymm, action: number === 1 ? action : `rename-${action}` };
    }
    const sha256 = await sharedHash(source, destPath, taken, signal);
    if (sha256) return { channel, destPath, yyyymm, action: 'skip-identical', sha256 };
  }
}

/** Null when the name is free. A link that leads nowhere takes its name too. */
export const statusOfName = (destPath: string): Promise<Stats | null> => lstat(destPath).catch(() => null);

/** The ratings and edits of a photo that has gone stay, in case it comes back. They are not for the next of its name. */
async function isKeptForAnother(
  source: SourceToPlan,
  destPath: string,
  signal?: AbortSignal,
): Promise<boolean> {
  if (!isMarked(destPath)) return false;
  const known = getDestHash(destPath);
  if (known) return known.sha256 !== (await hashOf(source, signal));
  // It had come without an import, so only its size is known.
  return getCachedEntryReadOnly(destPath)?.fileSize !== (await stat(source.sourcePath)).size;
}

const hashOf = async ({ sourcePath, hash }: SourceToPlan, signal?: AbortSignal) =>
  (hash.value ??= await computeFileSha256(sourcePath, signal));

/** Null when the two files differ. */
async function sharedHash(
  source: SourceToPlan,
  destPath: string,
  taken: Stats,
  signal?: AbortSignal,
): Promise<string | null> {
  // A link is no copy: it may lead to the card itself.
  if (taken.isSymbolicLink()) return null;
  if (taken.isFile() && taken.size !== (await stat(source.sourcePath)).size) return null;
  const sha256 = await hashOf(source, signal);
  return sha256 === (await getOrComputeHash(destPath, signal)) ? sha256 : null;
}
