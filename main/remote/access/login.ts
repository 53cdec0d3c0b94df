import { delay, Mutex } from 'es-toolkit';
import { LruCache } from '../../../common/base/lruCache.ts';
import { withLock } from '../../../common/base/withLock.ts';
import { isRemotePassword, openSession } from './authSettings.ts';

const FREE_ATTEMPTS = 5;
const FIRST_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 30_000;

interface Attempts {
  turns: Mutex;
  failures: number;
  /** Attempts that are being checked, or wait for their turn. */
  open: number;
  /** When the last open attempt will have its answer, if all before it are wrong. */
  answeredAt: number;
}

const attemptsByAddress = new LruCache<Attempts>(() => 10_000);

const delayAfter = (failures: number) =>
  failures < FREE_ATTEMPTS ? 0 : Math.min(FIRST_DELAY_MS * 2 ** (failures - FREE_ATTEMPTS), LONGEST_DELAY_MS);

/** How long a password that was just given from this address waits for its answer. */
export const loginWaitMs = (address: string) =>
  Math.max(0, Math.round((attemptsByAddress.get(address)?.answeredAt ?? 0) - performance.now()));

/**
 * The token of a new session, or null for a wrong password. The attempts of an address take turns, so guessing on
 * many connections is no faster than on one. `signal` tells that the client has gone.
 */
export async function logIn(address: string, password: string, signal?: AbortSignal): Promise<string | null> {
  const attempts = attemptsByAddress.get(address) ?? {
    turns: new Mutex(),
    failures: 0,
    open: 0,
    answeredAt: 0,
  };
  attemptsByAddress.set(address, attempts);
  const expectedMs = delayAfter(attempts.failures + attempts.open++);
  attempts.answeredAt = Math.max(attempts.answeredAt, performance.now()) + expectedMs;
  try {
    return await withLock(attempts.turns, async () => {
      if (signal?.aborted) return null;
      const delayMs = delayAfter(attempts.failures);
      if (delayMs > 0) await delay(delayMs);
      const isRight = await isRemotePassword(password);
      attempts.failures = isRight ? 0 : attempts.failures + 1;
      return isRight ? openSession() : null;
    });
  } finally {
    attempts.open--;
  }
}
