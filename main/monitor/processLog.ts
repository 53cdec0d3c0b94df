import { appendFileSync, existsSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { logLine } from './logLine.ts';

/** What an event in the log is about. */
export type ProcessScope =
  | 'main-process'
  | 'shell-child'
  | 'browser-window'
  | 'renderer-window'
  | 'nikon-worker'
  | 'video-player'
  | 'cloudkit-helper'
  | 'ai-helper'
  | 'marks'
  | 'errors';

export const PROCESS_MONITOR_MAX_BYTES = 5 * 1024 * 1024;

/**
 * Writes one line about a process's life to the process-monitor log, or about marks or errors to a log of their own: the
 * lines about processes fill theirs within days, and stars may be missed months later. Never fails.
 */
export function recordProcessMonitorEvent(
  scope: ProcessScope,
  event: string,
  details: Record<string, unknown> = {},
): void {
  try {
    const folder = userDataFolder();
    mkdirSync(folder, { recursive: true });
    const name = scope === 'marks' || scope === 'errors' ? scope : 'process-monitor';
    const file = join(folder, `${name}.log`);
    rotateIfNeeded(file, join(folder, `${name}.1.log`));
    appendFileSync(file, logLine(new Date(), scope, event, details));
  } catch (error) {
    console.warn('[process-monitor] write failed:', messageOf(error));
  }
}

function rotateIfNeeded(file: string, rotated: string): void {
  try {
    if (!existsSync(file) || statSync(file).size < PROCESS_MONITOR_MAX_BYTES) return;
    rmSync(rotated, { force: true });
    renameSync(file, rotated);
  } catch {
    // The line still goes to the current file; the next one tries again.
  }
}
