import type { EventName } from '../../../bridge/contract/index.ts';
import { sendToMainWindow } from '../../../bridge/main/index.ts';
import { bringForward } from '../bringForward.ts';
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
  if (window) bringForward(window);
  return window !== undefined;
}
