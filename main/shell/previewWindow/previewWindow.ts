// The second window, which shows or edits one still beside the main window.
import { type BrowserWindow, screen } from 'electron';
import { type Page, sendTo, sendToMainWindow } from '../../../bridge/main/index.ts';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { PreviewFlushAnswer, PreviewMode } from '../../../common/shell/previewWindow.ts';
import { forwardConsole } from '../forwardConsole.ts';
import { loadPage } from '../loadPage.ts';
import { createOwnWindow, type OwnWindow, pages } from '../ownWindow.ts';
import { closeAndWait, saveBeforeClosing } from '../saveBeforeClosing.ts';
import { readSavedBounds, reportDisplayChanges, saveWindowBounds, showAsSaved } from '../windowBounds.ts';
import { PreviewExportFlushCoordinator } from './exportFlush.ts';

const PREVIEW_BOUNDS_KEY = 'previewWindowBounds';
const DEFAULT_SIZE = { width: 1280, height: 800 };

let previewWindow: OwnWindow | undefined;
/** The display path that the window shows; empty while a window from a saved layout has none yet. */
let currentFilePath: string | undefined;
/** The mode of the last request to open the window. Saved layouts record it. */
let currentMode: PreviewMode = 'preview';
const previewExportFlush = new PreviewExportFlushCoordinator();

const liveWindow = () => (previewWindow?.window.isDestroyed() ? undefined : previewWindow);

export const getPreviewWindow = () => liveWindow()?.window;

export const getCurrentPreviewState = () => ({ filePath: currentFilePath, mode: currentMode });

/** Opens the window on a file, or points the open one at it and brings it forward. */
export function openPreviewWindow(filePath: string, mode: PreviewMode): BrowserWindow {
  currentFilePath = filePath;
  currentMode = mode;
  const open = liveWindow();
  if (!open) return createPreviewWindow(filePath, mode);

  sendTo(open.page, 'onPreviewSetFile', { filePath, mode });
  if (open.window.isMinimized()) open.window.restore();
  open.window.focus();
  return open.window;
}

/** Answers whether the window is closed. Its page saves first, and its user may have it stay. */
export async function closePreviewWindow(): Promise<boolean> {
  const window = getPreviewWindow();
  return !window || closeAndWait(window);
}

/** Has the window follow the selection. Answers whether there is a window. */
export function setPreviewFileIfOpen(filePath: string): boolean {
  const open = liveWindow();
  if (!open) return false;
  if (filePath !== currentFilePath) sendTo(open.page, 'onPreviewSetFile', { filePath, mode: null });
  currentFilePath = filePath;
  return true;
}

export function pushSelectionToMainWindow(filePath: string): void {
  currentFilePath = filePath;
  sendToMainWindow('onSelectionSet', { filePath });
}

/** Resolves to whether the file can be exported: the window doesn't show it, or has saved its edit. */
export async function flushPreviewEditForExport(filePath: string): Promise<boolean> {
  const open = liveWindow();
  if (!open || currentFilePath !== filePath) return true;
  return previewExportFlush.request(filePath, (request) =>
    sendTo(open.page, 'onPreviewFlushEditForExport', request),
  );
}

/** Only the preview window's own page can answer. */
export function completePreviewEditExportFlush(sender: Page, answer: PreviewFlushAnswer): void {
  if (sender !== previewWindow?.page) return;
  previewExportFlush.complete(answer.requestId, answer.filePath, answer.ok === true);
}

/** The window's frame as macOS counts it: upwards from the bottom of the primary display. */
export function getSecondaryWindowNSCoords(): Rectangle | undefined {
  const bounds = getPreviewWindow()?.getBounds();
  if (!bounds) return undefined;
  const { x, y, width: w, height: h } = bounds;
  return { x, y: screen.getPrimaryDisplay().bounds.height - y - h, w, h };
}

/** The hidden editor that phones drive shows the same page. */
export function buildPreviewURL(filePath: string, mode: PreviewMode, remoteEditWorker = false): string {
  const query = new URLSearchParams({ file: filePath, mode });
  if (remoteEditWorker) query.set('remoteWorker', 'edit');
  return pages.addressOf(`preview.html?${query}`);
}

function createPreviewWindow(filePath: string, mode: PreviewMode): BrowserWindow {
  const placement = readSavedBounds(PREVIEW_BOUNDS_KEY, DEFAULT_SIZE);
  const created = createOwnWindow('preview', { ...placement, minWidth: 600, minHeight: 400 });
  const { window, page } = created;
  previewWindow = created;

  reportDisplayChanges(created);
  logPageEvents(window);
  saveBeforeClosing(window, page);
  window.on('close', ({ defaultPrevented: isSaving }) => {
    if (!isSaving) saveWindowBounds(PREVIEW_BOUNDS_KEY, window);
  });
  window.once('closed', () => forget(created));
  window.once('ready-to-show', () => {
    showAsSaved(PREVIEW_BOUNDS_KEY, window);
    window.focus();
  });
  // A page that is still loading receives nothing, and one that is loaded again begins with its first file.
  window.webContents.on('did-finish-load', () => {
    const otherMode = currentMode === mode ? null : currentMode;
    if (currentFilePath && (currentFilePath !== filePath || otherMode))
      sendTo(page, 'onPreviewSetFile', { filePath: currentFilePath, mode: otherMode });
  });

  const address = buildPreviewURL(filePath, mode);
  console.log('[preview-window] loadURL', address);
  loadPage(created, address);
  if (!filePath) sendToMainWindow('onPreviewOpenedEmpty');
  return window;
}

function forget(closed: OwnWindow): void {
  if (previewWindow !== closed) return;
  previewExportFlush.cancelAll();
  previewWindow = undefined;
  currentFilePath = undefined;
  sendToMainWindow('onPreviewClosed');
}

function logPageEvents({ webContents }: BrowserWindow): void {
  forwardConsole(webContents, 'preview');
  webContents.on('did-fail-load', (_event, code, description, address, isMainFrame) =>
    console.error('[preview-window] did-fail-load', { code, description, address, isMainFrame }),
  );
  webContents.on('render-process-gone', (_event, details) =>
    console.error('[preview-window] render-process-gone', details),
  );
}
