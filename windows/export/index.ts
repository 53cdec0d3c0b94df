/**
 * Stills leave the library: the dialog, the queue, and the way of one picture from its source to the finished file.
 * Only the main window exports; the preview window and phones add to its queue. A failed picture goes into the report
 * of the run, and never ends it.
 */
export { ExportDialog } from './dialog/ExportDialog.tsx';
export { ExportModal } from './dialog/ExportModal.tsx';
export { openExport } from './dialog/openExport.ts';
export { type ExportChoices, useExportChoices } from './dialog/useExportChoices.ts';
export { exportCommands } from './exportCommands.ts';
export { showRawFailureWarning } from './failureWarning.ts';
export { exportKvr16StillWithSettings, type Kvr16StillSource } from './item/kvr16Still.ts';
export { followExportQueue } from './queue/followExportQueue.ts';
export {
  lastExportSettings,
  loadSavedExportSettings,
  persistExportSettings,
  readStoredExportSettings,
  writeStoredExportSettings,
} from './storedSettings.ts';
