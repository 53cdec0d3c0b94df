import { Mutex } from 'es-toolkit';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { withLock } from '../../common/base/withLock.ts';
import { shotOf } from '../../common/library/sidecars.ts';
import type { TransferItem, TransferResult } from '../../common/organize/transfer.ts';
import { stayAwake } from '../stayAwake.ts';
import { reportUnlistedFiles } from './carryRecords.ts';
import { Destinations } from './destinations.ts';
import { type FindRefusal, type ItemOutcome, transferItem } from './transferItem.ts';

/** Gets the finished share of a run, from 0 to 1, at every whole percent. */
export type ReportProgress = (share: number) => void;

/** While one file is read from the card, those before it are written through to the disk and read back. */
const FILES_UNDER_WAY = 4;

const runMutex = new Mutex();
let stopping = new AbortController();

/**
 * Stops all runs that were asked for so far, and waits for their end. A file that is being moved still arrives. A half
 * copied file is removed, since it would stay on the disk if the process ended first.
 */
export function stopTransfers(): Promise<void> {
  stopping.abort();
  return withLock(runMutex, async () => {
    stopping = new AbortController();
  });
}

/**
 * Carries out a plan, after all runs that were asked for before. What goes wrong with a file is told in the result. `finish`
 * gets what came of each item, also after a run that was stopped.
 */
export function applyTransfer(
  items: readonly TransferItem[],
  findRefusal: FindRefusal,
  reportProgress?: ReportProgress,
  finish?: (outcomes: readonly ItemOutcome[]) => Promise<void>,
): Promise<TransferResult> {
  return withLock(runMutex, async () => {
    const { signal } = stopping;
    using _awake = stayAwake();
    await using destinations = new Destinations();
    const outcomes: ItemOutcome[] = [];
    let finished = 0;
    const percent = () => Math.floor((finished * 100) / items.length);
    // Files of one name take their turns, whatever their extensions, so that the later one finds the earlier in its place.
    const namesakes = Map.groupBy(items.entries(), ([, item]) => shotOf(item.sourcePath));
    await forEachConcurrent(FILES_UNDER_WAY, [...namesakes.values()], async (group) => {
      for (const [index, item] of group) {
        if (signal.aborted) return;
        outcomes[index] = await transferItem(item, destinations, findRefusal, signal);
        const reported = percent();
        finished++;
        if (percent() > reported) reportProgress?.(percent() / 100);
      }
    });
    reportUnlistedFiles();
    await finish?.(outcomes);
    return resultOf(outcomes);
  });
}

function resultOf(outcomes: readonly ItemOutcome[]): TransferResult {
  const count = (wanted: ItemOutcome['state']) => outcomes.filter(({ state }) => state === wanted).length;
  return {
    appliedCount: count('applied'),
    skippedCount: count('skipped'),
    failedCount: count('failed'),
    deferredCount: count('deferred'),
    deferred: outcomes.flatMap(({ deferred }) => deferred ?? []),
    errors: outcomes.flatMap(({ errors }) => errors),
  };
}
