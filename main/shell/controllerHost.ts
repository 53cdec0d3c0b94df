/*
 * Tells the controller which page has the focus, and when the focus changes or a page navigates or
 * loses its process. Listeners are attached as windows are created, so register them before the
 * first window opens.
 */
import { app, BrowserWindow } from 'electron';
import type { ControllerHost } from '../controller/index.ts';

export const controllerHost: ControllerHost = {
  focusedPageId() {
    const window = BrowserWindow.getFocusedWindow();
    return window && !window.isDestroyed() ? window.webContents.id : undefined;
  },
  onFocusChange(listener) {
    app.on('browser-window-created', (_event, window) => {
      window.on('focus', listener).on('blur', listener).on('closed', listener);
    });
  },
  onPageGone(listener) {
    app.on('browser-window-created', (_event, { webContents }) => {
      const { id } = webContents;
      webContents.on('did-navigate', () => listener(id)).on('render-process-gone', () => listener(id));
    });
  },
};
