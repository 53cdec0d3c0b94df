import { open } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { hasErrorCode } from '../../common/base/errors.ts';
import { inTransaction } from './connection.ts';
import { getDbPath } from './open.ts';

/** With the time that a busy disk needs, a power cut costs the work of less than two seconds. */
const FLUSH_DELAY_MS = 1_000;

let isFlushing = false;
let hasChanged = false;

/**
 * Runs changes as `inTransaction` does, and soon writes them through to the disk: left to the system, that can take
 * minutes. For what a photographer does by hand.
 */
export function storeWork<Result>(changes: () => Result): Result {
  const result = inTransaction(changes);
  hasChanged = true;
  if (!isFlushing) void flushWhileChanging();
  return result;
}

/** One flush at a time, and not by the thread that stores the next change: that would have to wait for the disk. */
async function flushWhileChanging(): Promise<void> {
  isFlushing = true;
  while (hasChanged) {
    await wait(FLUSH_DELAY_MS, undefined, { ref: false });
    hasChanged = false;
    await flushLibrary().catch((error) =>
      console.error('[cache] changes could not be written through:', error),
    );
  }
  isFlushing = false;
}

/** Returns once all stored changes are on the disk. The system alone would write them at some later time. */
export async function flushLibrary(): Promise<void> {
  try {
    await using log = await open(`${getDbPath()}-wal`, 'r+');
    await log.sync();
  } catch (error) {
    // Without a log, all is in the database file already.
    if (!hasErrorCode(error, 'ENOENT')) throw error;
  }
}
