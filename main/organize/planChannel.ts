import type { Stats } from 'node:fs';
import { lstat, stat } from 'node:fs/promises';
import path from 'node:path';
import { findSidecars } from '../../common/library/sidecars.ts';
import type { TransferChannel, TransferChannelPlan } from '../../common/organize/transfer.ts';
import { computeFileSha256, exists } from '../files/index.ts';
import type { ShotNames } from '../scan/index.ts';
import { getCachedEntryReadOnly, getDestHash, getThrownAway, isMarked } from '../store/index.ts';
import { getOrComputeHash, knownHashOf } from './destHashes.ts';

/** Shared by the channels of one file, so that it is read once at most. */
export interface SourceHashCache {
  value: string | null;
}

export interface SourceToPlan {
  sourcePath: string;
  /** "2024/05" */
  yyyymm: string;
  hash: SourceHashCache;
  names: ShotNames;
}

/**
 * Finds the name that a file gets in its month's folder: its own, or else the first numbered one that is free, unless
 * the file is there already under one of them. The files of one shot get the same number. Fails when it can't be compared
 * with a file that is there.
 */
export async function planChannel(
  channel: TransferChannel,
  destFolder: string,
  source: SourceToPlan,
  signal?: AbortSignal,
): Promise<TransferChannelPlan> {
  const { sourcePath, yyyymm, names } = source;
  const folder = path.join(destFolder, yyyymm);
  const shot = [sourcePath, ...(await names.sharing(sourcePath))];
  const action = channel === 'drive' ? 'move' : 'copy';
  /** Null when another shot has the name with this number. */
  const planAs = async (number: number): Promise<TransferChannelPlan | null> => {
    const destOf = (filePath: string) => numberedPath(folder, filePath, number);
    const destPath = destOf(sourcePath);
    const taken = await statusOfName(destPath);
    const others = await names.ofOtherShots(destPath, sourcePath);
    if (taken) {
      const sha256 = await sharedHash(source, destPath, taken, signal);
      // A JPEG that lies beside the RAW file of another shot is hidden, so it doesn't count as a copy.
      const isHidden = findSidecars([destPath, ...others], false).has(destPath);
      return sha256 && !isHidden ? { channel, destPath, yyyymm, action: 'skip-identical', sha256 } : null;
    }
    if (others.length > 0 || (await isKeptForAnother(source, shot, destOf, signal))) return null;
    return { channel, destPath, yyyymm, action: number === 1 ? action : `rename-${action}` };
  };

  // Where photos were deleted, names are free before the one under which the shot is there.
  for await (const number of names.numbersOf(numberedPath(folder, sourcePath, 1), sourcePath)) {
    const plan = await planAs(number);
    if (plan) return plan;
  }
  for (let number = 1; ; number++) {
    const plan = await planAs(number);
    if (plan) return plan;
  }
}

function numberedPath(folder: string, filePath: string, number: number): string {
  const { name, ext } = path.parse(filePath);
  return path.resolve(folder, number === 1 ? name + ext : `${name}_${number}${ext}`);
}

/** Whether a file had a copy in a destination, and the user has deleted that. */
export async function wasThrownAway(
  destFolder: string,
  source: Omit<SourceToPlan, 'names'>,
  signal?: AbortSignal,
): Promise<boolean> {
  const start = path.resolve(destFolder, source.yyyymm, path.parse(source.sourcePath).name);
  for (const { destPath, sha256 } of getThrownAway(start)) {
    // "1.jpg" and "1_2.jpg" are names for copies of "1.jpg", "10.jpg" and "1 print.jpg" are not.
    const isOfName = /^(_\d+)?\.[^.]+$/.test(destPath.slice(start.length));
    if (isOfName && sha256 === (await hashOf(source, signal)) && !(await statusOfName(destPath))) return true;
  }
  return false;
}

/** Whether the copy that a file was skipped for is still there, as it was. */
export async function hasCopy({ destPath, sha256 }: TransferChannelPlan): Promise<boolean> {
  const there = await statusOfName(destPath);
  return there !== null && knownHashOf(destPath, there) === sha256;
}

/** Null when the name is free. A link that leads nowhere takes its name too. */
export const statusOfName = (destPath: string): Promise<Stats | null> => lstat(destPath).catch(() => null);

/**
 * Whether ratings and edits are kept at the new path for a photo that has gone, but may come back. Another photo must
 * not get them.
 */
async function isKeptForAnother(
  source: SourceToPlan,
  shot: readonly string[],
  destOf: (filePath: string) => string,
  signal?: AbortSignal,
): Promise<boolean> {
  if (await source.names.isKeptInTrash(destOf(source.sourcePath), source.sourcePath)) return true;
  for (const filePath of shot) {
    const destPath = destOf(filePath);
    // One of the shot's other files may have been moved already.
    if (!isMarked(destPath) || !(await exists(filePath))) continue;
    const hash = filePath === source.sourcePath ? source.hash : { value: null };
    const known = getDestHash(destPath);
    const isBack = known
      ? known.sha256 === (await hashOf({ sourcePath: filePath, hash }, signal))
      : // That photo had not come by an import, so only its size is known.
        getCachedEntryReadOnly(destPath)?.fileSize === (await stat(filePath)).size;
    if (!isBack) return true;
  }
  return false;
}

const hashOf = async (
  { sourcePath, hash }: Pick<SourceToPlan, 'sourcePath' | 'hash'>,
  signal?: AbortSignal,
) => (hash.value ??= await computeFileSha256(sourcePath, signal));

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
