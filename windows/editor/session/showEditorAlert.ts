import { type DialogText, showAlert } from '../../dialogs/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';

/** Nobody sees the editor that a phone drives, so nobody could close a dialog there. Callers have logged the matter. */
export function showEditorAlert(text: DialogText): void {
  if (!isRemoteEditWorkerWindow()) void showAlert({ text });
}
