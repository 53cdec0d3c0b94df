import type { ScanCompleteEvent, ScanMode } from '../../common/library/scan.ts';
import { useFileStore } from './store/fileStore.ts';

/** The scans that this window has begun and that aren't complete, by what they are known by. */
let running: readonly string[] = [];

const knownBy = ({ mode, folderPaths }: ScanCompleteEvent) => JSON.stringify([mode, folderPaths]);

/** Has folders scanned. The window is scanning until all that it has begun is complete. */
export function startScan(folders: Iterable<string>, mode: ScanMode): void {
  const folderPaths = [...folders];
  running = [...running, knownBy({ folderPaths, mode })];
  useFileStore.getState().setScanning(true);
  if (mode === 'delta') window.vexaAPI.scanFoldersDelta(folderPaths);
  else window.vexaAPI.scanFolders(folderPaths);
}

/** Takes note of a complete scan, whoever has begun it. One without folders stands for all. */
export function endScan(scan: ScanCompleteEvent): void {
  const ended = running.indexOf(knownBy(scan));
  running = scan.folderPaths.length > 0 ? running.filter((_, index) => index !== ended) : [];
  useFileStore.getState().setScanning(running.length > 0);
}
