import path from 'node:path';
import { app } from 'electron';
import { handle } from '../../../bridge/main/index.ts';
import { readNotice } from './readNotice.ts';

/** Lets the windows show the licences of the software that the application is made with. */
export function registerAcknowledgementsIPC(): void {
  const folders = [path.join(app.getAppPath(), 'bin/notices')];
  if (app.isPackaged) folders.unshift(path.join(process.resourcesPath, 'bin'));
  handle('readLicenseText', (_sender, id) => readNotice(folders, id));
}
