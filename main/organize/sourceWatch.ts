import type { Stats } from 'node:fs';
import type { SourceHashCache } from './planChannel.ts';

interface Sighting {
  version: string;
  /** Tells apart files of one size and time. */
  identity: string;
  hash: SourceHashCache;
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

/**
 * Null for a file that is new or has changed since the last tick: it may still be written. For any other, what is known
 * of its content, so that one that stays in the folder isn't read at every tick.
 */
export function noteSighting(watch: SourceWatch, filePath: string, status: Stats): SourceHashCache | null {
  const version = `${status.size} ${status.mtimeMs}`;
  const before = watch.before.get(filePath);
  const isSettled = before?.version === version;
  const identity = `${status.ino} ${status.ctimeMs}`;
  const hash = isSettled && before.identity === identity ? before.hash : { value: null };
  watch.now.set(filePath, { version, identity, hash });
  return isSettled ? hash : null;
}
