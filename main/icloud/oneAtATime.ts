import { canSync } from './cloudKit.ts';
import { debugLog } from './debugLog.ts';

/** Makes work of the sync run once at a time: a call while it runs returns at once, without waiting. */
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
