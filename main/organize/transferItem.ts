import { stat } from 'node:fs/promises';
import { hasErrorCode, messageOf } from '../../common/base/errors.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type {
  DeferredFile,
  TransferChannelPlan,
  TransferItem,
  TransferResult,
} from '../../common/organize/transfer.ts';
import { computeFileSha256, isSameFile } from '../files/index.ts';
import { inspectTransferSource } from '../scan/index.ts';
import { withRecordsCarried } from './carryRecords.ts';
import { rememberHash } from './destHashes.ts';
import { type Destinations, destFolderOf } from './destinations.ts';
import {
  hasCopy,
  planChannel,
  type SourceHashCache,
  type SourceToPlan,
  statusOfName,
} from './planChannel.ts';
import { copyFileAtomically, moveFile, TransferSourceChangedError } from './writeFiles.ts';

/** Why a channel of an item must not be carried out; null when it may. */
export type FindRefusal = (item: TransferItem, plan: TransferChannelPlan) => string | null;

export interface ItemOutcome {
  /** Null for an item without channels. */
  state: 'applied' | 'skipped' | 'failed' | 'deferred' | null;
  errors: TransferResult['errors'];
  /** The file, when it is left for a later run. */
  deferred?: DeferredFile;
  /** Where the file was copied to, unless an identical one was there. */
  copyPath?: string | undefined;
}

interface Transfer {
  item: TransferItem;
  destinations: Destinations;
  hash: SourceHashCache;
  /** The channels that hold the file so far, as they were carried out. */
  done: TransferChannelPlan[];
  signal: AbortSignal;
}

/** Only another program that keeps taking the same names gets this far. */
const MAX_ATTEMPTS = 5;

/** Copies come first, and a file leaves its source only when all of them are there. Never fails. */
export async function transferItem(
  item: TransferItem,
  destinations: Destinations,
  findRefusal: FindRefusal,
  signal: AbortSignal,
): Promise<ItemOutcome> {
  const errors: ItemOutcome['errors'] = [];
  if (item.channels.length === 0) return { state: null, errors };
  const unready = await findUnready(item);
  if (unready) return { state: 'deferred', errors, deferred: unready };

  const transfer: Transfer = { item, destinations, hash: { value: null }, done: [], signal };
  for (const plan of item.channels.toSorted((one, other) => Number(isMove(one)) - Number(isMove(other)))) {
    if (isMove(plan) && (errors.length > 0 || (await isOwnCopy(transfer)))) break;
    try {
      const refusal = findRefusal(item, plan);
      if (refusal) throw new Error(refusal);
      transfer.done.push(await carryOut(transfer, plan));
    } catch (error) {
      if (error instanceof TransferSourceChangedError) break;
      errors.push({ sourcePath: item.sourcePath, channel: plan.channel, message: messageOf(error) });
    }
  }
  const copyPath = transfer.done.find((plan) => isWritten(plan) && !isMove(plan))?.destPath;
  return { ...outcomeOf(transfer, errors), copyPath };
}

const isMove = ({ channel }: TransferChannelPlan) => channel === 'drive';
const isWritten = ({ action }: TransferChannelPlan) => action !== 'skip-identical';

/**
 * Whether the file and its copy are the same file, as when the source folder is itself a month's folder of the library.
 * The file must then not be moved away.
 */
async function isOwnCopy({ item, done }: Transfer): Promise<boolean> {
  const areSame = await Promise.all(done.map(({ destPath }) => isSameFile(destPath, item.sourcePath)));
  return areSame.includes(true);
}

/** Null when the file can be copied, as it was planned. */
async function findUnready(item: TransferItem): Promise<DeferredFile | null> {
  const { sourcePath, size, sourceMtimeMs } = item;
  const { ready, stats, reason } = await inspectTransferSource(sourcePath);
  if (reason === 'empty' || reason === 'missing') return { sourcePath, reason };
  return ready && stats && sameSourceVersion(stats, size, sourceMtimeMs) ? null : unfinished(item);
}

const unfinished = ({ sourcePath }: TransferItem): DeferredFile => ({ sourcePath, reason: 'unfinished' });

function outcomeOf({ item, done }: Transfer, errors: ItemOutcome['errors']): ItemOutcome {
  if (errors.length > 0) return { state: 'failed', errors };
  if (done.some(isWritten)) return { state: 'applied', errors };
  const isDone = done.length === item.channels.length;
  return isDone ? { state: 'skipped', errors } : { state: 'deferred', errors, deferred: unfinished(item) };
}

/** Answers the plan that was carried out, which is a new one when the destination has changed since the preview. */
async function carryOut(transfer: Transfer, planned: TransferChannelPlan): Promise<TransferChannelPlan> {
  const { item, destinations, hash } = transfer;
  await destinations.prepare(item.sourcePath, planned);
  const { names } = destinations;
  const source = { sourcePath: item.sourcePath, yyyymm: planned.yyyymm, hash, names };
  for (let attempt = 1; ; attempt++) {
    const plan = (await stillHolds(planned, source))
      ? planned
      : await planChannel(planned.channel, destFolderOf(planned), source);
    if (plan.action === 'skip-identical') return plan;
    try {
      await write(transfer, plan);
      return plan;
    } catch (error) {
      if (!hasErrorCode(error, 'EEXIST') || attempt === MAX_ATTEMPTS) throw error;
    }
  }
}

async function stillHolds(plan: TransferChannelPlan, { sourcePath, names }: SourceToPlan): Promise<boolean> {
  if (plan.action === 'skip-identical') return hasCopy(plan);
  const isFree = (await statusOfName(plan.destPath)) === null;
  return isFree && (await names.ofOtherShots(plan.destPath, sourcePath)).length === 0;
}

async function write(transfer: Transfer, plan: TransferChannelPlan): Promise<void> {
  const { item, destinations, hash, signal } = transfer;
  const { destPath } = plan;
  if (isMove(plan))
    await withRecordsCarried(
      {
        sourcePath: item.sourcePath,
        movedPath: destPath,
        copyPaths: transfer.done.map((done) => done.destPath),
        size: item.size,
        mtimeMs: item.sourceMtimeMs,
      },
      (carry) => moveFile(item, destPath, carry),
    );
  else hash.value = await copyFileAtomically(item, destPath, signal);
  await destinations.names.add(destPath);
  await destinations.assertMounted(plan);
  const status = await stat(destPath);
  rememberHash(destPath, hash.value ?? (await computeFileSha256(destPath, signal)), status);
}
