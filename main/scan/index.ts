/**
 * Finds the files in the folders of the library, and what has changed since the last time. Before the files of a folder
 * are listed, `main/folders` recognizes the folder, so that marks follow it when it has moved. A file that a scan does
 * not find need not be gone: `forgetMissingFiles` takes it out of the listing only with proof.
 */
export { onFilesChanged } from './changedFiles.ts';
export {
  isTransferSourceMaterialized,
  requestCloudFileMaterialization,
} from './materialization.ts';
export { type ChooseFolders, registerScannerIPC } from './operations.ts';
export { onRootsScanned, scanFolders, scanFoldersDeltaFromMain, warnOfSparedRoot } from './scans.ts';
export { ShotNames } from './shotNames.ts';
export { hideSidecars, showSidecars } from './showSidecars.ts';
export { getShowJpegSidecars } from './sidecarSetting.ts';
export { inspectTransferSource, type TransferSourceInspection } from './transferSource.ts';
