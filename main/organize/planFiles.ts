import { stat } from 'node:fs/promises';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import type { TransferChannel, TransferChannelPlan, TransferItem } from '../../common/organize/transfer.ts';
import { hasCompleteNikonRawData } from '../containers/index.ts';
import {
  expectMaterializations,
  isTransferSourceMaterialized,
  requestCloudFileMaterialization,
} from '../scan/index.ts';
import { deriveYyyymm } from './captureMonth.ts';
import { planChannel, type SourceHashCache } from './planChannel.ts';
import { noteSighting, type SourceWatch } from './sourceWatch.ts';

export interface PlanTarget {
  channel: TransferChannel;
  destFolder: string;
  /** Begins the error line of a file that can't be planned for it. */
  failureLabel: string;
}

export interface PlanControl {
  /** A plan that is stopped has no items. */
  signal?: AbortSignal;
  /** With it, files are left out that may still be written. */
  watch?: SourceWatch;
}

export interface PlannedFiles {
  items: TransferItem[];
  errors: string[];
  pendingLocalFiles: number;
}

export const nothingPlanned = (...errors: string[]): PlannedFiles => ({
  items: [],
  errors,
  pendingLocalFiles: 0,
});

interface ReadyFile {
  state: 'ready';
  item: Omit<TransferItem, 'channels'>;
  hash: SourceHashCache;
}
type ExaminedFile = ReadyFile | { state: 'pending' | 'ignored' } | { state: 'failed'; error: string };

const EXAMINED_AT_ONCE = 4;

/** Settles what is to happen to each file. Nothing is written, and every problem becomes a line of the errors. */
export async function planFiles(
  filePaths: readonly string[],
  targets: readonly PlanTarget[],
  { signal, watch }: PlanControl = {},
): Promise<PlannedFiles> {
  expectMaterializations(filePaths.length);
  // All dates come first: beside the hashing of whole files, a slow card would not tell them in time.
  const examined: ExaminedFile[] = [];
  await forEachConcurrent(EXAMINED_AT_ONCE, filePaths, async (filePath, index) => {
    if (!signal?.aborted) examined[index] = await examine(filePath, watch);
  });

  const planned = nothingPlanned();
  for (const file of examined) {
    if (signal?.aborted) break;
    if (file.state === 'pending') planned.pendingLocalFiles++;
    if (file.state === 'failed') planned.errors.push(file.error);
    if (file.state !== 'ready') continue;
    const { channels, errors } = await planChannels(file, targets, signal);
    if (channels.length > 0) planned.items.push({ ...file.item, channels });
    planned.errors.push(...errors);
  }
  return signal?.aborted ? nothingPlanned('The preview was stopped') : planned;
}

async function examine(sourcePath: string, watch?: SourceWatch): Promise<ExaminedFile> {
  const fileName = path.basename(sourcePath);
  const status = await stat(sourcePath).catch(messageOf);
  if (typeof status === 'string') return { state: 'failed', error: `stat failed: ${fileName}: ${status}` };
  if (!status.isFile()) return { state: 'ignored' };
  const hash = watch ? noteSighting(watch, sourcePath, status) : { value: null };
  if (!isTransferSourceMaterialized(sourcePath, status)) {
    requestCloudFileMaterialization(sourcePath);
    return { state: 'pending' };
  }
  if (!hash) return { state: 'ignored' };
  if (!(await hasCompleteNikonRawData(sourcePath)))
    return { state: 'failed', error: `Incomplete RAW data (import deferred): ${fileName}` };
  const { size, mtimeMs: sourceMtimeMs } = status;
  const { yyyymm, source: dateSource } = await deriveYyyymm(sourcePath, sourceMtimeMs);
  return { state: 'ready', hash, item: { sourcePath, fileName, size, sourceMtimeMs, yyyymm, dateSource } };
}

async function planChannels({ item, hash }: ReadyFile, targets: readonly PlanTarget[], signal?: AbortSignal) {
  const channels: TransferChannelPlan[] = [];
  const errors: string[] = [];
  let isCopyMissing = false;
  for (const { channel, destFolder, failureLabel } of targets) {
    try {
      channels.push(await planChannel(channel, destFolder, { ...item, hash }, signal));
    } catch (error) {
      errors.push(`${failureLabel}: ${item.fileName}: ${messageOf(error)}`);
      if (channel === 'local') isCopyMissing = true;
    }
  }
  // Once it is moved away, no later run would make its copy.
  return { channels: isCopyMissing ? [] : channels, errors };
}
