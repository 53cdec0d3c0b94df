import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { app, Menu, shell } from 'electron';
import { handle, listen } from '../../../bridge/main/index.ts';
import { getCurrentMainMessages, resolveMainLanguage } from '../../i18n/index.ts';
import { APP_NAME } from '../identity.ts';
import { menuTemplate, type SwitchedItem } from './menuTemplate.ts';
import { sendToMain } from './sendToMain.ts';

export { bringMainWindowForward, type MenuCommand, sendToMain } from './sendToMain.ts';

/** Builds the menu bar and the about panel in the current language. */
export function rebuildApplicationMenu(): void {
  const messages = getCurrentMainMessages();
  const manualPage = resolveMainLanguage() === 'ja' ? 'manual/index.ja.html' : 'manual/index.html';
  const manual = resource(manualPage, `resources/${manualPage}`);
  const credits = [messages.aboutManual({ manualUrl: pathToFileURL(manual).href }), messages.aboutNotices];

  app.setAboutPanelOptions({
    applicationName: APP_NAME,
    applicationVersion: app.getVersion(),
    version: '',
    copyright: '© Kivoma',
    iconPath: resource('icon.png', 'build/icon.png'),
    credits: credits.join('\n\n'),
  });

  const template = menuTemplate(process.platform, {
    appName: APP_NAME,
    messages,
    isEnabled: (item) => installedItem(item)?.enabled ?? false,
    send: sendToMain,
    openManual: () => void shell.openPath(manual),
  });
  Menu.setApplicationMenu(Menu.buildFromTemplate(template));
}

export function registerMenuOperations(): void {
  handle('refreshAppMenu', rebuildApplicationMenu);
  listen('setTimeEditMenuEnabled', (_sender, enabled) => setEnabled('edit-capture-time', enabled));
  listen('setGpxImportMenuEnabled', (_sender, enabled) => setEnabled('assign-location-from-gpx', enabled));
}

/** On macOS the menu bar stays when the main window has closed, and no page is left to say that nothing is selected. */
export function switchItemsOff(): void {
  setEnabled('edit-capture-time', false);
  setEnabled('assign-location-from-gpx', false);
}

function setEnabled(id: SwitchedItem, enabled: boolean): void {
  const item = installedItem(id);
  if (item) item.enabled = enabled;
}

/** A file that lies beside the installed application, and at another path in the source tree. */
const resource = (installed: string, inSourceTree: string) =>
  app.isPackaged ? path.join(process.resourcesPath, installed) : path.join(app.getAppPath(), inSourceTree);

const installedItem = (id: SwitchedItem) => Menu.getApplicationMenu()?.getMenuItemById(id);
