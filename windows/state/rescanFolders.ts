import { useFileStore } from './store/fileStore.ts';

/** Looks for what has changed in registered folders, unless a scan is running. */
export function rescanFolders(folders: readonly string[]): void {
  const { isScanning, setScanning } = useFileStore.getState();
  if (isScanning || folders.length === 0) return;
  setScanning(true);
  window.vexaAPI.scanFoldersDelta([...folders]);
}
