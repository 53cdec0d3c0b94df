import { nameOf } from '../../../common/base/paths.ts';
import type { ScanMode, ScanWarning } from '../../../common/library/scan.ts';
import type { Slice } from './slice.ts';

/** Scans, and root folders that could not be read completely. */
export interface ScanRecovery {
  isScanning: boolean;
  /** At most one warning for each folder and kind of scan, the newest last. */
  scanWarnings: readonly ScanWarning[];
  /** Root folders that are being scanned again after a warning. */
  pendingRecoveryFolders: readonly string[];
  recoveryMessage: string | null;

  setScanning: (isScanning: boolean) => void;
  addScanWarning: (warning: ScanWarning) => void;
  dismissScanWarning: (folderPath: string, phase: ScanMode) => void;
  addPendingRecovery: (folderPath: string) => void;
  /** Ends the retries of the folders that a completed scan covered. An empty list means all folders. */
  resolvePendingRecoveries: (scannedFolders: readonly string[]) => void;
  setRecoveryMessage: (message: string | null) => void;
}

export const scanRecovery: Slice<ScanRecovery> = (set) => ({
  isScanning: false,
  scanWarnings: [],
  pendingRecoveryFolders: [],
  recoveryMessage: null,

  setScanning: (isScanning) => set({ isScanning }),
  addScanWarning: (warning) =>
    set(({ scanWarnings }) => ({
      scanWarnings: [...withoutWarning(scanWarnings, warning.folderPath, warning.phase), warning],
    })),
  dismissScanWarning: (folderPath, phase) =>
    set(({ scanWarnings }) => ({ scanWarnings: withoutWarning(scanWarnings, folderPath, phase) })),
  addPendingRecovery: (folderPath) =>
    set(({ pendingRecoveryFolders: pending }) => ({
      pendingRecoveryFolders: pending.includes(folderPath) ? pending : [...pending, folderPath],
    })),

  resolvePendingRecoveries: (scannedFolders) =>
    set(({ pendingRecoveryFolders, scanWarnings, recoveryMessage }) => {
      const wasScanned = (folder: string) => scannedFolders.length === 0 || scannedFolders.includes(folder);
      const scanned = pendingRecoveryFolders.filter(wasScanned);
      if (scanned.length === 0) return {};
      const recovered = scanned.filter(
        (folder) => !scanWarnings.some(({ folderPath }) => folderPath === folder),
      );
      return {
        pendingRecoveryFolders: pendingRecoveryFolders.filter((folder) => !wasScanned(folder)),
        recoveryMessage:
          recovered.length > 0
            ? `${recovered.map(nameOf).join(', ')} のスキャン復旧が完了しました`
            : recoveryMessage,
      };
    }),
  setRecoveryMessage: (recoveryMessage) => set({ recoveryMessage }),
});

function withoutWarning(warnings: readonly ScanWarning[], folderPath: string, phase: ScanMode) {
  const kept = warnings.filter((warning) => warning.folderPath !== folderPath || warning.phase !== phase);
  return kept.length < warnings.length ? kept : warnings;
}
