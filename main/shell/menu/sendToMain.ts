import { app } from 'electron';
import type { EventName } from '../../../bridge/contract/index.ts';
import { sendToMainWindow } from '../../../bridge/main/index.ts';
import { mainWindow } from '../ownWindow.ts';

/** What the menu can ask of the main window. */
export type MenuCommand = Extract<
  EventName,
  | 'onOpenSettings'
  | 'onOpenAcknowledgements'
  | 'onOpenTimeEdit'
  | 'onOpenGpxImport'
  | 'onOpenWorkspaceManage'
  | 'onOpenCustomTags'
>;

/** Dropped while the main window is closed. */
export function sendToMain(command: MenuCommand): void {
  bringMainWindowForward();
  sendToMainWindow(command);
}

/** Answers false when the main window is closed. */
export function bringMainWindowForward(): boolean {
  const window = mainWindow();
  if (!window) return false;
  if (window.isMinimized()) window.restore();
  // To macOS the player is an application of its own, and `focus` alone lifts no window over those of the active one.
  if (process.platform === 'darwin') {
    window.showInactive();
    app.focus({ steal: true });
  }
  window.focus();
  return true;
}
