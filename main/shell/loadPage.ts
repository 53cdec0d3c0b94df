import { type BrowserWindow, dialog } from 'electron';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import type { OwnWindow } from './ownWindow.ts';
import { pageHasSaved, pageIsReloaded } from './saveBeforeClosing.ts';

/** Chromium's error code for a load that another load replaced. */
const ERR_ABORTED = -3;

/** Loads a window's page. When that fails, or the page's process ends, the user says what becomes of it. */
export function loadPage({ window, page }: OwnWindow, address: string): void {
  // A failure reaches the user through 'did-fail-load'.
  const load = () => void window.loadURL(address).catch(() => {});

  const offerReload = async (trouble: 'pageCrashed' | 'pageNotLoaded') => {
    const reload = await wantsReload(window, trouble);
    if (window.isDestroyed()) return;
    if (reload) {
      pageIsReloaded(page);
      return load();
    }
    // No page is left that could save something and answer.
    window.close();
    pageHasSaved(page);
  };

  window.webContents.on('did-fail-load', (_event, code, _description, _address, isMainFrame) => {
    if (isMainFrame && code !== ERR_ABORTED) void offerReload('pageNotLoaded');
  });
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    if (reason !== 'clean-exit') void offerReload('pageCrashed');
  });
  load();
}

async function wantsReload(
  window: BrowserWindow,
  trouble: 'pageCrashed' | 'pageNotLoaded',
): Promise<boolean> {
  const text = getCurrentTroubleMessages();
  // A window whose first load failed has never been shown.
  window.show();
  const { response } = await dialog.showMessageBox(window, {
    type: 'error',
    buttons: [text.reload, text.close],
    cancelId: 1,
    message: text[trouble],
  });
  return response === 0;
}
