import path from 'node:path';
import { app, BrowserWindow, type BrowserWindowConstructorOptions, nativeTheme, shell } from 'electron';
import {
  addPage,
  livePages,
  mainPage,
  type Page,
  type PageKind,
  removePage,
} from '../../bridge/main/index.ts';
import { onLastWindowClosed } from './lastWindowClosed.ts';
import { isWebLink, ownPages } from './ownPages.ts';

export const pages = ownPages(app.isPackaged ? undefined : process.env.KIVOMA_DEV_SERVER);

export interface OwnWindow {
  readonly window: BrowserWindow;
  readonly page: Page;
}

/** A window for one of our pages, and for nothing else: it can't be led to another address. */
export function createOwnWindow(kind: PageKind, options: BrowserWindowConstructorOptions): OwnWindow {
  const window = new BrowserWindow({
    show: false,
    backgroundColor: nativeTheme.shouldUseDarkColors ? '#090b0e' : '#eef1f4',
    ...titleBar(process.platform),
    ...options,
    webPreferences: {
      preload: path.join(app.getAppPath(), 'dist/preload/preload.cjs'),
      contextIsolation: true,
      sandbox: true,
      webSecurity: true,
      // The worker is never shown, and a phone waits for it.
      backgroundThrottling: kind !== 'remote-edit-worker',
    },
  });

  const { webContents } = window;
  webContents.on('will-navigate', (event) => {
    if (!pages.has(event.url)) event.preventDefault();
  });
  webContents.setWindowOpenHandler(({ url }) => {
    if (isWebLink(url)) void shell.openExternal(url);
    return { action: 'deny' };
  });

  const page: Page = {
    id: webContents.id,
    kind,
    isDestroyed: () => webContents.isDestroyed(),
    send: (channel, ...values) => webContents.send(channel, ...values),
  };
  addPage(page);
  window.once('closed', () => {
    removePage(page.id);
    // The user never sees the worker: it must not keep the application alive.
    if (!livePages().some(({ kind }) => kind !== 'remote-edit-worker'))
      void onLastWindowClosed(process.platform);
  });
  return { window, page };
}

export const windowOf = (page: Page | undefined) =>
  BrowserWindow.getAllWindows().find(({ webContents }) => webContents.id === page?.id);

/** Undefined while it is closed. */
export const mainWindow = () => windowOf(mainPage());

/** On macOS our pages draw the bar themselves and leave room for the window's buttons. */
function titleBar(platform: NodeJS.Platform): BrowserWindowConstructorOptions {
  if (platform !== 'darwin') return {};
  return { titleBarStyle: 'hidden', trafficLightPosition: { x: 16, y: 20 } };
}
