import { difference } from 'es-toolkit';
import { showAlert } from '../dialogs/index.ts';
import { reportOf } from './sendToLightroom.ts';
import { loadLightroomStatus } from './status.ts';

/** Sends what the last run of the application left. The user hears only of files that won't be tried again. */
export async function resumeUploads(): Promise<void> {
  const { vexaAPI } = window;
  if (!(await loadLightroomStatus())) return;
  const pending = await vexaAPI.lightroomGetPendingQueue();
  if (pending.length === 0) return;
  console.log(`[lightroom] Resuming ${pending.length} pending uploads`);
  const result = await vexaAPI.lightroomUpload(pending);
  const givenUp = difference(result.failedPaths, await vexaAPI.lightroomGetPendingQueue());
  if (givenUp.length > 0) await showAlert({ text: (t) => reportOf(result, t) });
}
