import type { ScanMode, ScanWarning } from '../../../common/scan.ts';
import { useFileStore } from '../../state/index.ts';

/** Scans a folder again. Its warning goes: either the scan brings a new one, or the folder has recovered. */
export function retryScan({ folderPath, phase }: ScanWarning, mode: ScanMode): void {
  const { addPendingRecovery, dismissScanWarning, setScanning } = useFileStore.getState();
  addPendingRecovery(folderPath);
  dismissScanWarning(folderPath, phase);
  setScanning(true);
  if (mode === 'delta') window.vexaAPI.scanFoldersDelta([folderPath]);
  else window.vexaAPI.scanFolders([folderPath]);
}
