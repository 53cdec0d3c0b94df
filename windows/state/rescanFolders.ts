import { startScan } from './scans.ts';
import { useFileStore } from './store/fileStore.ts';

/** Looks for what has changed in registered folders, unless a scan is running. */
export function rescanFolders(folders: readonly string[]): void {
  const { isScanning, dismissScanWarning } = useFileStore.getState();
  if (isScanning || folders.length === 0) return;
  // What still can't be read is told anew.
  for (const folder of folders) dismissScanWarning(folder, 'delta');
  startScan(folders, 'delta');
}
