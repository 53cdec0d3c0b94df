import { difference } from 'es-toolkit';
import type { LightroomUploadResult } from '../../bridge/contract/lightroom.ts';
import { showAlert } from '../dialogs/index.ts';
import { inBackground } from '../state/index.ts';
import { reportOf } from './report.ts';
import { loadLightroomStatus } from './status.ts';

const RETRY_MS = 60_000;

/** When files wait for a connection, tries to send them again every minute until all are sent. */
export function resumeWhenReachable({ waitingPaths }: LightroomUploadResult): void {
  if (waitingPaths.length > 0) setTimeout(() => inBackground(resumeUploads()), RETRY_MS);
}

/** Sends what the last run of the application left. The user hears only of files that won't be tried again. */
export async function resumeUploads(): Promise<void> {
  const { vexaAPI } = window;
  if (!(await loadLightroomStatus())) return;
  const pending = await vexaAPI.lightroomGetPendingQueue();
  if (pending.length === 0) return;
  console.log(`[lightroom] Resuming ${pending.length} pending uploads`);
  const result = await vexaAPI.lightroomUpload(pending);
  resumeWhenReachable(result);
  const givenUp = difference(result.failedPaths, await vexaAPI.lightroomGetPendingQueue());
  if (givenUp.length > 0) await showAlert({ text: (t) => reportOf(result, t) });
}
