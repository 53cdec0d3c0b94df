import { app, type BrowserWindow } from 'electron';

export type ForwardWindow = Pick<BrowserWindow, 'isMinimized' | 'restore' | 'showInactive' | 'focus'>;

export function bringForward(window: ForwardWindow): void {
  if (window.isMinimized()) window.restore();
  // `focus` alone lifts no window over those of the active application, and to macOS the player is one of its own.
  if (process.platform === 'darwin') {
    window.showInactive();
    app.focus({ steal: true });
  }
  window.focus();
}
