import { isEqual } from 'es-toolkit';
import type { ScanCompleteEvent, ScanMode } from '../../common/library/scan.ts';
import { useFileStore } from './store/fileStore.ts';

/** The scans that this window has started and that are still running. */
let running: readonly ScanCompleteEvent[] = [];

/** Starts a scan. `isScanning` stays true until all scans that this window started are complete. */
export function startScan(folders: Iterable<string>, mode: ScanMode): void {
  const folderPaths = [...folders];
  running = [...running, { folderPaths, mode }];
  useFileStore.getState().setScanning(true);
  if (mode === 'delta') window.vexaAPI.scanFoldersDelta(folderPaths);
  else window.vexaAPI.scanFolders(folderPaths);
}

/** Takes note of a complete scan, whoever has begun it. One without folders stands for all. */
export function endScan(scan: ScanCompleteEvent): void {
  const ended = running.findIndex((other) => isEqual(other, scan));
  running = scan.folderPaths.length > 0 ? running.filter((_, index) => index !== ended) : [];
  const { setScanning, resolvePendingRecoveries } = useFileStore.getState();
  setScanning(running.length > 0);

  // The retry of a folder can be waiting behind the scan that has ended.
  const awaited = new Set(running.flatMap(({ folderPaths }) => folderPaths));
  const done = scan.folderPaths.filter((folder) => !awaited.has(folder));
  if (done.length > 0 || scan.folderPaths.length === 0) resolvePendingRecoveries(done);
}
