/** Finds the files in the folders of the library, and what has changed since the last time. */
export { onFilesChanged } from './changedFiles.ts';
export {
  expectMaterializations,
  isOnlyInCloud,
  isTransferSourceMaterialized,
  requestCloudFileMaterialization,
} from './materialization.ts';
export { type ChooseFolders, registerScannerIPC } from './operations.ts';
export { scanFoldersDeltaFromMain, warnOfSparedRoot } from './scans.ts';
export { ShotNames } from './shotNames.ts';
export { getShowJpegSidecars } from './sidecarSetting.ts';
export { inspectTransferSource, type TransferSourceInspection } from './transferSource.ts';
