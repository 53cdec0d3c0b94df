import { handle, listen } from '../../bridge/main/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { scanFolders, scanFoldersDeltaFromMain } from './scans.ts';
import { getShowJpegSidecars, setShowJpegSidecars } from './sidecarSetting.ts';

/** Lets the user choose folders in the system's dialog; null when it was cancelled. */
export type ChooseFolders = (title: string) => Promise<string[] | null>;

export function registerScannerIPC(chooseFolders: ChooseFolders): void {
  handle('selectFolder', () => chooseFolders(getCurrentMainMessages().dialog.chooseFolder));
  listen('scanFolders', async (sender, folderPaths) => void (await scanFolders(folderPaths, sender)));
  listen(
    'scanFoldersDelta',
    async (sender, folderPaths) => void (await scanFoldersDeltaFromMain(folderPaths, sender)),
  );
  handle('scannerGetShowJpegSidecars', getShowJpegSidecars);
  handle('scannerSetShowJpegSidecars', (_sender, enabled) => {
    setShowJpegSidecars(enabled);
    return { ok: true as const };
  });
}
