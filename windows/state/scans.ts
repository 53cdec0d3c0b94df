import type { ScanCompleteEvent, ScanMode } from '../../common/library/scan.ts';
import { useFileStore } from './store/fileStore.ts';

/** The keys of the scans that this window has started and that are still running. */
let running: readonly string[] = [];

const scanKey = ({ mode, folderPaths }: ScanCompleteEvent) => JSON.stringify([mode, folderPaths]);

/** Starts a scan. `isScanning` stays true until all scans that this window started are complete. */
export function startScan(folders: Iterable<string>, mode: ScanMode): void {
  const folderPaths = [...folders];
  running = [...running, scanKey({ folderPaths, mode })];
  useFileStore.getState().setScanning(true);
  if (mode === 'delta') window.vexaAPI.scanFoldersDelta(folderPaths);
  else window.vexaAPI.scanFolders(folderPaths);
}

/** Takes note of a complete scan, whoever has begun it. One without folders stands for all. */
export function endScan(scan: ScanCompleteEvent): void {
  const ended = running.indexOf(scanKey(scan));
  running = scan.folderPaths.length > 0 ? running.filter((_, index) => index !== ended) : [];
  useFileStore.getState().setScanning(running.length > 0);
}
