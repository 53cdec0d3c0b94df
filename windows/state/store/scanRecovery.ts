import { nameOf } from '../../../common/base/paths.ts';
import type { ScanMode, ScanWarning } from '../../../common/library/scan.ts';
import type { Slice } from './slice.ts';

/** Scans, and root folders that could not be read completely. */
export interface ScanRecovery {
  isScanning: boolean;
  /** One for a folder and kind of scan, the newest last. */
  scanWarnings: readonly ScanWarning[];
  /** Root folders that are being scanned again after a warning. */
  pendingRecoveryFolders: readonly string[];
  recoveryMessage: string | null;

  setScanning: (isScanning: boolean) => void;
  addScanWarning: (warning: ScanWarning) => void;
  dismissScanWarning: (folderPath: string, phase: ScanMode) => void;
  addPendingRecovery: (folderPath: string) => void;
  /** Ends the retries that a completed scan has answered. One without folders answers all. */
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
      const isAnswered = (folder: string) => scannedFolders.length === 0 || scannedFolders.includes(folder);
      const answered = pendingRecoveryFolders.filter(isAnswered);
      if (answered.length === 0) return {};
      const recovered = answered.filter(
        (folder) => !scanWarnings.some(({ folderPath }) => folderPath === folder),
      );
      return {
        pendingRecoveryFolders: pendingRecoveryFolders.filter((folder) => !isAnswered(folder)),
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
