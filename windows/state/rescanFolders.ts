import { startScan } from './scans.ts';
import { useFileStore } from './store/fileStore.ts';

/** Looks for what has changed in registered folders, unless a scan is running. */
export function rescanFolders(folders: readonly string[]): void {
  if (!useFileStore.getState().isScanning && folders.length > 0) startDeltaScan(folders);
}

/**
 * Scans registered folders for what has changed. Their warnings are dismissed: if a folder hasn't recovered, the scan
 * brings a new one. Warnings of ejected folders stay, since the scan passes these over.
 */
export function startDeltaScan(folders: readonly string[]): void {
  const { scanWarnings, folderOnlineStatus, addPendingRecovery, dismissScanWarning } =
    useFileStore.getState();
  for (const { folderPath, phase } of scanWarnings) {
    if (!folders.includes(folderPath) || folderOnlineStatus.get(folderPath) === false) continue;
    addPendingRecovery(folderPath);
    dismissScanWarning(folderPath, phase);
  }
  startScan(folders, 'delta');
}
