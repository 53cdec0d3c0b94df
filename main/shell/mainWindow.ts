import { app, type BrowserWindow, screen } from 'electron';
import { sendTo } from '../../bridge/main/index.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';
import { forwardConsole } from './forwardConsole.ts';
import { loadPage } from './loadPage.ts';
import { createOwnWindow, type OwnWindow, pages } from './ownWindow.ts';
import { saveBeforeClosing } from './saveBeforeClosing.ts';
import { clampWindowToVisibleArea } from './windowPlacement.ts';
import { attachMainWindowProcessMonitor } from './windowProcessMonitor.ts';
import { restoreLastSession } from './workspaces/index.ts';

const DEFAULT_SIZE = { width: 1400, height: 900 };

export function createWindow(): void {
  const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea);
  const placement = clampWindowToVisibleArea(readJsonSetting('windowBounds'), DEFAULT_SIZE, workAreas);
  const main = createOwnWindow('main', { ...placement, minWidth: 800, minHeight: 600 });
  const { window, page } = main;

  attachMainWindowProcessMonitor(window);
  reportDisplayChanges(main);
  window.on('close', () => saveWindowBounds(window));
  saveBeforeClosing(window, page);
  if (!app.isPackaged) forwardConsole(window.webContents);
  window.once('ready-to-show', () => {
    window.show();
    if (!app.isPackaged && process.env.KIVOMA_OPEN_DEVTOOLS === '1')
      window.webContents.openDevTools({ mode: 'detach' });
  });
  window.webContents.once('did-finish-load', restoreLastSession);
  loadPage(main, pages.addressOf('main.html'));
}

/** A failure, as on a full disk, must not keep the window from closing or its page from saving. */
function saveWindowBounds(window: BrowserWindow): void {
  try {
    setSetting('windowBounds', JSON.stringify(window.getNormalBounds()));
  } catch (error) {
    console.error("[window] its bounds can't be saved:", error);
  }
}

/** The page draws for the display that it is on: its scale and its colours. */
function reportDisplayChanges({ window, page }: OwnWindow): void {
  const report = () => sendTo(page, 'onDisplayMetricsChanged');
  window.on('move', report);
  window.on('resize', report);
  screen.on('display-metrics-changed', report);
  screen.on('display-added', report);
  screen.on('display-removed', report);
  window.once('closed', () => {
    screen.off('display-metrics-changed', report);
    screen.off('display-added', report);
    screen.off('display-removed', report);
  });
}
