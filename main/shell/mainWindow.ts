import { app } from 'electron';
import { startVolumeWatcher } from '../folders/index.ts';
import { forwardConsole } from './forwardConsole.ts';
import { loadPage } from './loadPage.ts';
import { switchItemsOff } from './menu/index.ts';
import { createOwnWindow, pages } from './ownWindow.ts';
import { closePreviewWindow } from './previewWindow/index.ts';
import { saveBeforeClosing } from './saveBeforeClosing.ts';
import { readSavedBounds, reportDisplayChanges, saveWindowBounds, showAsSaved } from './windowBounds.ts';
import { attachMainWindowProcessMonitor } from './windowProcessMonitor.ts';
import { restoreLastSession } from './workspaces/index.ts';

const DEFAULT_SIZE = { width: 1400, height: 900 };

export function createWindow(): void {
  // It stopped with the last window.
  startVolumeWatcher();
  const placement = readSavedBounds('windowBounds', DEFAULT_SIZE);
  const main = createOwnWindow('main', { ...placement, minWidth: 800, minHeight: 600 });
  const { window, page } = main;

  attachMainWindowProcessMonitor(window);
  reportDisplayChanges(main);
  window.on('close', () => saveWindowBounds('windowBounds', window));
  saveBeforeClosing(window, page, closePreviewWindow);
  window.once('closed', switchItemsOff);
  forwardConsole(window.webContents);
  window.once('ready-to-show', () => {
    showAsSaved('windowBounds', window);
    keepGraphicsCard();
    if (!app.isPackaged && process.env.KIVOMA_OPEN_DEVTOOLS === '1')
      window.webContents.openDevTools({ mode: 'detach' });
  });
  window.webContents.once('did-finish-load', restoreLastSession);
  loadPage(main, pages.addressOf('main.html'));
}

/**
 * After three crashes of its graphics process, Chromium does without the card, and after six without WebGL. That helps
 * where the driver is broken. But once a window has been drawn, a picture that was too large is to blame, so the limit
 * is lifted.
 */
function keepGraphicsCard(): void {
  app.commandLine.appendSwitch('disable-gpu-process-crash-limit');
}
