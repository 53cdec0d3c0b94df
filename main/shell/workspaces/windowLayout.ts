// Captures the bounds of the windows, and restores them.
import { type BrowserWindow, screen } from 'electron';
import { isEqual } from 'es-toolkit';
import type {
  DisplaySnapshot,
  WindowPlacement,
  WorkspaceApplyResult,
  WorkspaceData,
} from '../../../common/shell/workspace.ts';
import { mainWindow } from '../ownWindow.ts';
import {
  closePreviewWindow,
  getCurrentPreviewState,
  getPreviewWindow,
  openPreviewWindow,
} from '../previewWindow/index.ts';
import { centreOf } from '../windowPlacement.ts';
import { clampToVisibleDisplay } from './clampToVisibleDisplay.ts';

/** Undefined while the main window is closed. */
export function captureCurrentWorkspaceData(): WorkspaceData | undefined {
  const main = mainWindow();
  const secondary = getPreviewWindow();
  return (
    main && {
      main: captureWindow(main),
      ...(secondary && { secondary: { mode: getCurrentPreviewState().mode, ...captureWindow(secondary) } }),
      displays: getCurrentDisplays(),
    }
  );
}

export function getCurrentDisplays(): DisplaySnapshot[] {
  return screen.getAllDisplays().map(({ id, label, bounds: { x, y, width, height } }) => ({
    id,
    label: label || `Display ${id}`,
    bounds: { x, y, w: width, h: height },
  }));
}

export function applyWorkspaceData({ main, secondary }: WorkspaceData): WorkspaceApplyResult {
  const window = mainWindow();
  if (!window) return { ok: false, warnings: ['Main window not found'] };

  const warnings: string[] = [];
  if (!restoreBounds(window, main))
    warnings.push('Main window placement adjusted to fit current display layout');
  if (!secondary) void closePreviewWindow();
  else if (!restoreBounds(getPreviewWindow() ?? openPreviewWindow('', secondary.mode), secondary))
    warnings.push('Secondary window placement adjusted to fit current display layout');
  return { ok: true, warnings };
}

/** For a window that is minimised, maximised or full-screen, the bounds that it returns to. */
function captureWindow(window: BrowserWindow): WindowPlacement {
  const bounds = window.getNormalBounds();
  const { id: displayId } = screen.getDisplayNearestPoint(centreOf(bounds));
  return {
    displayId,
    x: bounds.x,
    y: bounds.y,
    w: bounds.width,
    h: bounds.height,
    ...(window.isMaximized() && { isMaximized: true }),
  };
}

/** Answers whether the window stands at its saved position, which may lie on no display today. */
function restoreBounds(window: BrowserWindow, { isMaximized = false, ...saved }: WindowPlacement): boolean {
  const { x, y, w, h } = clampToVisibleDisplay(saved, screen.getAllDisplays(), screen.getPrimaryDisplay());
  const bounds = { x, y, width: w, height: h };
  const isInPlace = () => isEqual(window.getNormalBounds(), bounds);
  const place = () => {
    window.setBounds(bounds);
    // Windows computes the size by the scale of the display that the window comes from. The second time, the window is
    // on the right one already.
    if (!isInPlace()) window.setBounds(bounds);
  };
  const move = () => {
    if (window.isMaximized() === isMaximized && isInPlace()) return;
    if (window.isMaximized()) window.restore();
    place();
    if (isMaximized) window.maximize();
  };
  if (window.isMinimized()) window.restore();
  if (window.isFullScreen()) {
    // On macOS this takes a moment, in which the window can't be moved.
    window.once('leave-full-screen', move);
    window.setFullScreen(false);
  } else if (window.isVisible()) move();
  else {
    // A new window is shown a little later, and maximised then if it was last closed so.
    place();
    window.once('show', move);
  }
  return x === saved.x && y === saved.y;
}
