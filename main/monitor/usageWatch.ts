import { type ProcessScope, recordProcessMonitorEvent } from './processLog.ts';
import { parseUsage, processLine } from './usageSample.ts';

const PROCESS_USAGE_INTERVAL_MS = 60_000;

interface UsageWatcher {
  timer: NodeJS.Timeout;
  isSampling: boolean;
}

const usageWatchers = new Map<string, UsageWatcher>();

/** Logs the processor time and memory of a process, now and every minute. Does nothing on Windows, which has no `ps`. */
export function startProcessUsageWatch(scope: ProcessScope, pid: number | null | undefined): void {
  if (!pid || pid < 0 || process.platform === 'win32') return;
  const key = getUsageWatcherKey(scope, pid);
  if (usageWatchers.has(key)) return;

  const timer = setInterval(() => sampleProcessUsage(scope, pid), PROCESS_USAGE_INTERVAL_MS);
  timer.unref();
  usageWatchers.set(key, { timer, isSampling: false });
  recordProcessMonitorEvent(scope, 'usage-watch-start', { pid, intervalMs: PROCESS_USAGE_INTERVAL_MS });
  sampleProcessUsage(scope, pid);
}

export function stopProcessUsageWatch(
  scope: ProcessScope,
  pid: number | null | undefined,
  reason = 'stop',
): void {
  if (!pid) return;
  const key = getUsageWatcherKey(scope, pid);
  const watcher = usageWatchers.get(key);
  if (!watcher) return;
  clearInterval(watcher.timer);
  usageWatchers.delete(key);
  recordProcessMonitorEvent(scope, 'usage-watch-stop', { pid, reason });
}

function getUsageWatcherKey(scope: ProcessScope, pid: number): string {
  return `${scope}:${pid}`;
}

async function sampleProcessUsage(scope: ProcessScope, pid: number): Promise<void> {
  const key = getUsageWatcherKey(scope, pid);
  const watcher = usageWatchers.get(key);
  if (!watcher || watcher.isSampling) return;
  watcher.isSampling = true;
  const line = await processLine(pid).catch((error: Error) => error);
  watcher.isSampling = false;

  // The watch was stopped meanwhile, and perhaps started anew for another process with the same number.
  if (usageWatchers.get(key) !== watcher) return;
  if (line instanceof Error) {
    recordProcessMonitorEvent(scope, 'usage-error', { pid, message: line.message });
  } else if (line === '') {
    stopProcessUsageWatch(scope, pid, 'missing');
  } else {
    const usage = parseUsage(line);
    if (usage) recordProcessMonitorEvent(scope, 'usage', usage);
  }
}
