import { app, dialog, net, shell } from 'electron';
import { handle } from '../../../bridge/main/index.ts';
import { getSetting, setSetting } from '../../store/index.ts';
import { checkForAppUpdate } from './checkForAppUpdate.ts';
import { isOfficialDownloadUrl, releaseSites } from './releaseSites.ts';
import { isVersion } from './versions.ts';

const SKIPPED_VERSION = 'app-update-skipped-version';
const NOTIFICATIONS = 'app-update-notifications-enabled';

export function registerAppUpdateIPC(): void {
  handle('appUpdateCheck', check);
  handle('appUpdateOpenDownload', async (_sender, address) => {
    if (!isOfficialDownloadUrl(address, releaseSites)) return false;
    await shell.openExternal(address);
    return true;
  });
  handle('appUpdateSkipVersion', (_sender, version) => {
    if (isVersion(version)) setSetting(SKIPPED_VERSION, version);
  });
  handle(
    'appUpdateNotificationsEnabled',
    () => getSetting(NOTIFICATIONS) !== 'disabled' && !getSetting(SKIPPED_VERSION),
  );
  handle('appUpdateSetNotificationsEnabled', (_sender, enabled) => {
    if (typeof enabled !== 'boolean') return;
    setSetting(NOTIFICATIONS, enabled ? 'enabled' : 'disabled');
    if (enabled) setSetting(SKIPPED_VERSION, '');
  });
}

/** Tells the user once about a newer version, unless such notices are turned off. */
export async function notifyAppUpdateIfNeeded(): Promise<void> {
  const { updateAvailable, currentVersion, latestVersion, downloadUrl } = await check();
  if (!updateAvailable || !latestVersion || !downloadUrl) return;
  if (getSetting(NOTIFICATIONS) === 'disabled' || getSetting(SKIPPED_VERSION) === latestVersion) return;

  // In Japanese, whatever the language of the interface.
  const { response, checkboxChecked } = await dialog.showMessageBox({
    type: 'info',
    buttons: ['ダウンロードページを開く', 'あとで'],
    defaultId: 0,
    cancelId: 1,
    message: `Kivo Mediascope v${latestVersion} を利用できます。`,
    detail: `現在のバージョンは v${currentVersion} です。`,
    checkboxLabel: `v${latestVersion} の案内を今後表示しない`,
  });
  if (checkboxChecked) {
    setSetting(NOTIFICATIONS, 'disabled');
    setSetting(SKIPPED_VERSION, latestVersion);
  }
  if (response === 0) await shell.openExternal(downloadUrl);
}

const check = () =>
  checkForAppUpdate({
    currentVersion: app.getVersion(),
    platform: process.platform,
    sites: releaseSites,
    // The shell's own: it knows the system's proxy and certificates.
    fetch: (address, options) => net.fetch(address, options),
  });
