/*
 * Connects the windows' requests about the remote server to the functions that answer them. Most
 * handlers pass a call straight on. Starting also needs the `host` given at registration, stopping
 * brings the time limit along, and saving the access settings has a second step that must follow
 * the first.
 */
import { handle, listen } from '../../bridge/main/index.ts';
import { publicRemoteAuthSettings, saveRemoteAuthSettings } from './access/authSettings.ts';
import { pushRemoteParamsFromPc, pushRemotePreviewFromPc, selectedFiles } from './editing/desktopEditors.ts';
import { workerIsIdle } from './editing/worker.ts';
import { type RemoteHost, startRemoteWebServer, stopRemoteWebServer } from './server.ts';
import {
  readRemoteExportSettings,
  readRemoteWebPortSettings,
  saveRemoteExportSettings,
  saveRemoteWebPortSettings,
} from './settings.ts';
import { dropPhonesNoLongerAdmitted } from './socket.ts';
import { getRemoteWebStatus } from './status.ts';

/** Unlike a quit, a user who stops the server can wait until the hidden editor has developed a RAW file. */
const SAVING_LIMIT_MS = 30_000;

export function registerRemoteWebIPC(host: RemoteHost): void {
  handle('remoteWebStatus', getRemoteWebStatus);
  handle('remoteWebStart', () => startRemoteWebServer(host));
  // The window gets the status as it is once the stop has finished, not as it was when asked.
  handle('remoteWebStop', () => stopRemoteWebServer(SAVING_LIMIT_MS).then(getRemoteWebStatus));

  handle('remoteWebExportGetSettings', readRemoteExportSettings);
  handle('remoteWebExportSetSettings', (_sender, settings) => saveRemoteExportSettings(settings));
  handle('remoteWebPortGetSettings', readRemoteWebPortSettings);
  handle('remoteWebPortSetSettings', (_sender, settings) => saveRemoteWebPortSettings(settings));
  handle('remoteWebAuthGetSettings', publicRemoteAuthSettings);
  handle('remoteWebAuthSetSettings', async (_sender, change) => {
    const saved = await saveRemoteAuthSettings(change);
    // Follows the awaited save, so the phones are checked after the change is stored. If saving
    // fails, this is skipped and the window gets the error.
    dropPhonesNoLongerAdmitted();
    return saved;
  });

  handle('remoteWebSelectedFiles', selectedFiles);
  listen('remoteWebWorkerIdle', workerIsIdle);
  listen('remoteWebPushEditParams', (_sender, ...push) => pushRemoteParamsFromPc(...push));
  listen('remoteWebPushPreview', (_sender, ...push) => pushRemotePreviewFromPc(...push));
}
