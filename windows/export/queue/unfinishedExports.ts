// A page that crashes or is reloaded loses its queue. So the queue is noted in the window's session storage, which
// stays.
import { rawFailureTexts } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { type ExportFailure, requeueExportFailures, warnOfFailures } from './runReport.ts';

const STORAGE_KEY = 'kivoma-export-unfinished';

/** Called before each item, with what has failed until then. */
export function noteUnfinished(failures: readonly ExportFailure[]): void {
  const message = rawFailureTexts().cutOff;
  const waiting = useFileStore.getState().exportQueue.map((item) => ({ ...item, message }));
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify([...failures, ...waiting]));
  } catch (error) {
    console.warn('[ExportQueue] the unfinished exports could not be noted:', error);
  }
}

export const forgetUnfinished = () => sessionStorage.removeItem(STORAGE_KEY);

/** Tells what the page before this one has not exported, and puts it back into the queue if the user wants that. */
export async function tellOfUnfinished(): Promise<void> {
  const failures: ExportFailure[] = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '[]');
  forgetUnfinished();
  if (await warnOfFailures(failures)) requeueExportFailures(failures);
}
