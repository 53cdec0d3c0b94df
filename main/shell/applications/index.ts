/*
 * Connects what pages ask for with the system's shell, the stored list of applications and
 * openWith. The list is stored as JSON just as the page sends it and is checked when it is read,
 * so a broken entry is dropped then. Picking a program only returns its path; storing it takes a
 * call of its own.
 */
import { access, constants } from 'node:fs/promises';
import { type OpenDialogOptions, shell } from 'electron';
import { handle, listen } from '../../../bridge/main/index.ts';
import { getCurrentMainMessages, type MainMessages } from '../../i18n/index.ts';
import { readJsonSetting, setSetting } from '../../store/index.ts';
import { showOpenDialog } from '../dialogs.ts';
import { parseExternalApps } from './externalApps.ts';
import { openWith } from './openWith.ts';

/** Answers the operations that show files and open them with other programs. */
export function registerApplicationOperations(): void {
  listen('showInFinder', (_sender, filePath) => shell.showItemInFolder(filePath));
  handle('openExternal', async (_sender, filePath) => {
    // openPath does not reject: it resolves to a message, which is empty on success. Thrown here,
    // the message makes the operation fail.
    const failure = await shell.openPath(filePath);
    if (failure) throw new Error(failure);
  });

  handle('getExternalApps', () => parseExternalApps(readJsonSetting('externalApps')));
  handle('setExternalApps', (_sender, apps) => setSetting('externalApps', JSON.stringify(apps)));
  handle('selectAppPath', async () => {
    const picker = applicationPicker(process.platform, getCurrentMainMessages());
    const [appPath = null] = await showOpenDialog('application', picker);
    // The picker also takes a typed name, and on Linux any file.
    if (appPath) await access(appPath, constants.X_OK);
    // Null when the dialog was cancelled. A file that may not be executed has already made
    // `access` reject.
    return appPath;
  });
  handle('openWithExternalApp', (_sender, appPath, filePaths) =>
    openWith(process.platform, appPath, filePaths),
  );
}

function applicationPicker(platform: NodeJS.Platform, text: MainMessages): OpenDialogOptions {
  const properties: OpenDialogOptions['properties'] = ['openFile'];
  if (platform === 'darwin')
    return {
      properties,
      defaultPath: '/Applications',
      filters: [{ name: text.applications, extensions: ['app'] }],
    };
  // Only on Windows do programs have a file extension.
  const extensions = [platform === 'win32' ? 'exe' : '*'];
  // Extensions are given without a dot, and '*' lets every file through.
  return { properties, filters: [{ name: text.executables, extensions }] };
}
