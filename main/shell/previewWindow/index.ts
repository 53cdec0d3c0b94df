/*
 * Connects the messages of our pages to the preview window and passes its selection and export
 * requests to the main window. Arguments come from a page, so their form is checked here before
 * they go on.
 */
import { isPlainObject } from 'es-toolkit';
import { handle, listen, sendToMainWindow } from '../../../bridge/main/index.ts';
import {
  closePreviewWindow,
  completePreviewEditExportFlush,
  flushPreviewEditForExport,
  getPreviewWindow,
  openPreviewWindow,
  pushSelectionToMainWindow,
  setPreviewFileIfOpen,
} from './previewWindow.ts';

export {
  buildPreviewURL,
  closePreviewWindow,
  getCurrentPreviewState,
  getPreviewWindow,
  getSecondaryWindowNSCoords,
  openPreviewWindow,
} from './previewWindow.ts';

const isPath = (value: unknown) => typeof value === 'string' && value !== '';

/** A running player counts as a viewer, since it follows the selection as the window does. */
export function registerPreviewWindowIPC(isVideoPlayerActive: () => boolean): void {
  handle('openPreviewWindow', (_sender, filePath, mode) => {
    // Any mode but "edit" opens the window as a preview.
    if (isPath(filePath)) openPreviewWindow(filePath, mode === 'edit' ? mode : 'preview');
  });
  // Whoever asks may go on to delete what the page has yet to save.
  handle('closePreviewWindow', closePreviewWindow);
  // An unusable path answers false, just as a missing window does.
  handle('setPreviewFileIfOpen', (_sender, filePath) => isPath(filePath) && setPreviewFileIfOpen(filePath));
  handle('setMainSelectionFromSecondary', (_sender, filePath) => {
    if (isPath(filePath)) pushSelectionToMainWindow(filePath);
  });
  handle('previewIsViewerActive', () => getPreviewWindow() !== undefined || isVideoPlayerActive());

  // False means that the export can't count on a saved edit. A file that the window doesn't show
  // answers true at once.
  handle(
    'previewFlushEditBeforeExport',
    (_sender, filePath) => isPath(filePath) && flushPreviewEditForExport(filePath),
  );
  // The answer comes as a message of its own, matched to its request by id and path.
  listen('previewFlushEditForExportDone', (sender, answer) => {
    if (isPlainObject(answer)) completePreviewEditExportFlush(sender, answer);
  });
  handle('exportRequestFromSecondary', (_sender, filePaths, settings) => {
    if (Array.isArray(filePaths) && filePaths.length > 0)
      sendToMainWindow('onExportEnqueueFromSecondary', { filePaths, settings: settings ?? null });
  });
}
