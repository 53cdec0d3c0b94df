import { delay, Mutex } from 'es-toolkit';
import { LruCache } from '../../../common/base/lruCache.ts';
import { withLock } from '../../../common/base/withLock.ts';
import { isRemotePassword, openSession } from './authSettings.ts';

const FREE_ATTEMPTS = 5;
const FIRST_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 30_000;

const attemptsByAddress = new LruCache<{ turns: Mutex; failures: number }>(() => 10_000);

/**
 * The token of a new session, or null for a wrong password. The attempts of an address take turns, so guessing on
 * many connections is no faster than on one. `signal` tells that the client has gone.
 */
export function logIn(address: string, password: string, signal?: AbortSignal): Promise<string | null> {
  const attempts = attemptsByAddress.get(address) ?? { turns: new Mutex(), failures: 0 };
  attemptsByAddress.set(address, attempts);
  return withLock(attempts.turns, async () => {
    if (signal?.aborted) return null;
    if (attempts.failures >= FREE_ATTEMPTS)
      await delay(Math.min(FIRST_DELAY_MS * 2 ** (attempts.failures - FREE_ATTEMPTS), LONGEST_DELAY_MS));
    const isRight = await isRemotePassword(password);
    attempts.failures = isRight ? 0 : attempts.failures + 1;
    return isRight ? openSession() : null;
  });
}
