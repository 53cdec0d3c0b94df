import { type DialogText, showAlert } from '../../dialogs/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';

/**
 * Resolves when the user has closed it. Nobody sees the editor that a phone drives, so nobody could close a dialog there.
 * Callers have logged the matter.
 */
export async function showEditorAlert(text: DialogText): Promise<void> {
  if (!isRemoteEditWorkerWindow()) await showAlert({ text });
}
