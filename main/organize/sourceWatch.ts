import type { Stats } from 'node:fs';
import type { TransferChannelPlan } from '../../common/organize/transfer.ts';
import type { Month } from './captureMonth.ts';
import type { SourceHashCache } from './planChannel.ts';

/** What was found out about a version of a source file, so that one that stays in its folder isn't read at every tick. */
export interface SourceKnowledge {
  readonly hash: SourceHashCache;
  /** Set once the file was found to be whole. */
  month?: Month;
  /** Set once the file was found in all its destinations. */
  copies?: readonly TransferChannelPlan[];
}

interface Sighting {
  version: string;
  /** Tells apart files of one size and time. */
  identity: string;
  knowledge: SourceKnowledge;
}

/** What the timer has seen in the source folder, from one tick to the next. */
export interface SourceWatch {
  readonly before: ReadonlyMap<string, Sighting>;
  readonly now: Map<string, Sighting>;
}

export const watchAfter = (last?: SourceWatch): SourceWatch => ({
  before: last?.now ?? new Map(),
  now: new Map(),
});

export const nothingKnown = (): SourceKnowledge => ({ hash: { value: null } });

/** Null for a file that is new or has changed since the last tick: it may still be written. */
export function noteSighting(watch: SourceWatch, filePath: string, status: Stats): SourceKnowledge | null {
  const version = `${status.size} ${status.mtimeMs}`;
  const before = watch.before.get(filePath);
  const isSettled = before?.version === version;
  const identity = `${status.ino} ${status.ctimeMs}`;
  const knowledge = isSettled && before.identity === identity ? before.knowledge : nothingKnown();
  watch.now.set(filePath, { version, identity, knowledge });
  return isSettled ? knowledge : null;
}
