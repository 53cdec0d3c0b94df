import { type DialogText, showAlert } from '../../dialogs/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';

/**
 * Resolves when the user has closed the alert. The hidden editor shows none, since nobody could close it there. Callers
 * log the failure themselves.
 */
export async function showEditorAlert(text: DialogText): Promise<void> {
  if (!isRemoteEditWorkerWindow()) await showAlert({ text });
}
