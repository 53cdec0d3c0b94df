import { canSync } from './cloudKit.ts';
import { debugLog } from './debugLog.ts';

/** Work of the sync whose second caller returns at once instead of waiting. */
export function oneAtATime(name: string, work: () => Promise<unknown>): () => Promise<void> {
  let isRunning = false;
  return async () => {
    if (!canSync()) return;
    if (isRunning) return debugLog(`${name}: skipped (already running)`);
    isRunning = true;
    try {
      await work();
    } finally {
      isRunning = false;
    }
  };
}
