import { messageOf } from '../../common/base/errors.ts';
import { runConfiguredOrganizeOnce } from './configuredRun.ts';
import { loadOrganizeSettings } from './settings.ts';
import { watchAfter } from './sourceWatch.ts';

let autoImportTimer: NodeJS.Timeout | undefined;
/** Set while a tick runs. */
let runningTick: AbortController | undefined;
let watch = watchAfter();

/** Starts the period anew, with the stored settings. A tick that runs goes on. */
export function rescheduleOrganizeAutoImport(): void {
  clearInterval(autoImportTimer);
  const { autoImportEnabled, autoImportIntervalSeconds } = loadOrganizeSettings();
  if (!autoImportEnabled) return;
  autoImportTimer = setInterval(runAutoImportTick, autoImportIntervalSeconds * 1000).unref();
  console.log(`[organize-auto] enabled interval=${autoImportIntervalSeconds}s`);
}

/** For quitting. A tick that runs begins no further step; `stopTransfers` ends the one that it is at. */
export function stopOrganizeAutoImport(): void {
  clearInterval(autoImportTimer);
  runningTick?.abort();
}

/** Does nothing while the tick before still runs. */
export async function runAutoImportTick(): Promise<void> {
  if (runningTick) return;
  runningTick = new AbortController();
  const { signal } = runningTick;
  watch = watchAfter(watch);
  try {
    const run = await runConfiguredOrganizeOnce({ signal, watch });
    if (run.previewCount === 0) return;
    console.log(
      `[organize-auto] applied=${run.appliedCount} skipped=${run.skippedCount} deferred=${run.deferredCount} failed=${run.failedCount}`,
    );
  } catch (error) {
    if (!signal.aborted) console.warn('[organize-auto] failed:', messageOf(error));
  } finally {
    runningTick = undefined;
  }
}
