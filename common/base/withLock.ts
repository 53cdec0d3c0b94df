import type { Mutex } from 'es-toolkit';

/** Runs `work` after all that asked for the mutex before, and releases it also when `work` fails. Not reentrant. */
export async function withLock<Result>(mutex: Mutex, work: () => Promise<Result>): Promise<Result> {
  await mutex.acquire();
  try {
    return await work();
  } finally {
    mutex.release();
  }
}
