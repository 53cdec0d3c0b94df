import { appendFileSync } from 'node:fs';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { userDataFolder } from '../userDataFolder.ts';

export function appendToDebugLog(line: string): void {
  try {
    appendFileSync(
      path.join(userDataFolder(), 'cloudkit-debug.log'),
      `[${new Date().toISOString()}] ${line}\n`,
    );
  } catch {
    // The console has the line too.
  }
}

export function debugLog(message: string): void {
  console.log(`[cloudkit-sync] ${message}`);
  appendToDebugLog(`[cloudkit-sync] ${message}`);
}

/** Answers whether the work succeeded. What fails here is tried again by a later pass, so no window hears of it. */
export async function succeeds(failureText: string, work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work();
    return true;
  } catch (error) {
    debugLog(`${failureText} ${messageOf(error)}`);
    return false;
  }
}
