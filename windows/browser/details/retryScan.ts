import type { ScanMode, ScanWarning } from '../../../common/library/scan.ts';
import { startScan, useFileStore } from '../../state/index.ts';

/** Scans a folder again. Its warning goes: either the scan brings a new one, or the folder has recovered. */
export function retryScan({ folderPath, phase }: ScanWarning, mode: ScanMode): void {
  const { addPendingRecovery, dismissScanWarning } = useFileStore.getState();
  addPendingRecovery(folderPath);
  dismissScanWarning(folderPath, phase);
  startScan([folderPath], mode);
}
