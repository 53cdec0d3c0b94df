import { stat } from 'node:fs/promises';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import type { TransferChannel, TransferChannelPlan, TransferItem } from '../../common/organize/transfer.ts';
import { hasCompleteNikonRawData, hasEndOfJpeg } from '../containers/index.ts';
import { isTransferSourceMaterialized, requestCloudFileMaterialization, ShotNames } from '../scan/index.ts';
import { deriveYyyymm } from './captureMonth.ts';
import { destFolderOf } from './destinations.ts';
import { hasCopy, planChannel, wasThrownAway } from './planChannel.ts';
import { noteSighting, nothingKnown, type SourceKnowledge, type SourceWatch } from './sourceWatch.ts';

export interface PlanTarget {
  channel: TransferChannel;
  destFolder: string;
  /** How the error line begins when a file can't be planned for this target. */
  failureLabel: string;
}

export interface PlanControl {
  /** A plan that is stopped has no items. */
  signal?: AbortSignal;
  /**
   * What the timer has seen in the source folder. With it, files that may still be written are left out of the plan.
   */
  watch?: SourceWatch;
}

export interface PlannedFiles {
  items: TransferItem[];
  errors: string[];
  /** Files whose content isn't on this machine yet. */
  pendingPaths: string[];
}

export const nothingPlanned = (...errors: string[]): PlannedFiles => ({
  items: [],
  errors,
  pendingPaths: [],
});

interface ReadyFile {
  state: 'ready';
  item: Omit<TransferItem, 'channels'>;
  known: SourceKnowledge;
}
type ExaminedFile =
  | ReadyFile
  | { state: 'ignored' }
  | { state: 'pending'; sourcePath: string }
  | { state: 'failed'; error: string };

const EXAMINED_AT_ONCE = 4;

/** Settles what is to happen to each file. Nothing is written, and every problem becomes a line of the errors. */
export async function planFiles(
  filePaths: readonly string[],
  targets: readonly PlanTarget[],
  { signal, watch }: PlanControl = {},
): Promise<PlannedFiles> {
  // All dates are read first: while whole files are hashed, a slow card would not answer in time.
  const examined: ExaminedFile[] = [];
  await forEachConcurrent(EXAMINED_AT_ONCE, filePaths, async (filePath, index) => {
    if (!signal?.aborted) examined[index] = await examine(filePath, { signal, watch });
  });

  const planned = nothingPlanned();
  const names = new ShotNames();
  for (const file of examined) {
    if (signal?.aborted) break;
    if (file.state === 'pending') planned.pendingPaths.push(file.sourcePath);
    if (file.state === 'failed') planned.errors.push(file.error);
    if (file.state !== 'ready' || (watch && (await isSettled(file, targets, signal)))) continue;
    const { channels, errors } = await planChannels(file, targets, names, signal);
    if (channels.length > 0) planned.items.push({ ...file.item, channels });
    planned.errors.push(...errors);
  }
  return signal?.aborted ? nothingPlanned('The preview was stopped') : planned;
}

async function examine(sourcePath: string, { signal, watch }: PlanControl): Promise<ExaminedFile> {
  const fileName = path.basename(sourcePath);
  const status = await stat(sourcePath).catch(messageOf);
  if (typeof status === 'string') return { state: 'failed', error: `stat failed: ${fileName}: ${status}` };
  if (!status.isFile()) return { state: 'ignored' };
  const known = watch ? noteSighting(watch, sourcePath, status) : nothingKnown();
  if (!isTransferSourceMaterialized(sourcePath, status)) {
    requestCloudFileMaterialization(sourcePath, signal);
    return { state: 'pending', sourcePath };
  }
  if (!known) return { state: 'ignored' };
  const problem = known.month ? null : await findProblem(sourcePath, watch);
  if (problem) return { state: 'failed', error: `${problem} (import deferred): ${fileName}` };
  const { size, mtimeMs: sourceMtimeMs } = status;
  known.month ??= await deriveYyyymm(sourcePath, sourceMtimeMs);
  const { yyyymm, source: dateSource } = known.month;
  return { state: 'ready', known, item: { sourcePath, fileName, size, sourceMtimeMs, yyyymm, dateSource } };
}

async function findProblem(sourcePath: string, watch?: SourceWatch): Promise<string | null> {
  if (!(await hasCompleteNikonRawData(sourcePath))) return 'Incomplete RAW data';
  // In a watched folder, the rest of a JPEG may still come. From a card, damaged pictures are wanted too.
  return watch && !(await hasEndOfJpeg(sourcePath)) ? 'Incomplete JPEG data' : null;
}

/** Whether the automatic import can leave a file out: all its copies are there, or the user has deleted one of them. */
async function isSettled(file: ReadyFile, targets: readonly PlanTarget[], signal?: AbortSignal) {
  if (await hasAllCopies(file, targets)) return true;
  const source = { ...file.item, hash: file.known.hash };
  for (const { destFolder } of targets) {
    // If the file can't be read, its plan says so later.
    if (await wasThrownAway(destFolder, source, signal).catch(() => false)) return true;
  }
  return false;
}

/** Whether an earlier tick has found that nothing is left to do for a file. */
async function hasAllCopies({ known: { copies } }: ReadyFile, targets: readonly PlanTarget[]) {
  const areWanted = targets.every(
    ({ channel, destFolder }, index) =>
      copies?.[index]?.channel === channel && destFolderOf(copies[index]) === path.resolve(destFolder),
  );
  return areWanted && (await Promise.all(copies?.map(hasCopy) ?? [false])).every(Boolean);
}

async function planChannels(
  { item, known }: ReadyFile,
  targets: readonly PlanTarget[],
  names: ShotNames,
  signal?: AbortSignal,
) {
  const channels: TransferChannelPlan[] = [];
  const errors: string[] = [];
  let isCopyMissing = false;
  for (const { channel, destFolder, failureLabel } of targets) {
    try {
      channels.push(await planChannel(channel, destFolder, { ...item, hash: known.hash, names }, signal));
    } catch (error) {
      errors.push(`${failureLabel}: ${item.fileName}: ${messageOf(error)}`);
      if (channel === 'local') isCopyMissing = true;
    }
  }
  // A file without its copy is not moved either: no later run would find it and make the copy.
  if (isCopyMissing) return { channels: [], errors };
  if (errors.length === 0 && channels.every(({ action }) => action === 'skip-identical'))
    known.copies = channels;
  return { channels, errors };
}
