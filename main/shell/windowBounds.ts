import { type BrowserWindow, screen } from 'electron';
import { sendTo } from '../../bridge/main/index.ts';
import type { Size } from '../../common/base/size.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';
import type { OwnWindow } from './ownWindow.ts';
import { clampWindowToVisibleArea, type Placement } from './windowPlacement.ts';

type BoundsKey = 'windowBounds' | 'previewWindowBounds';

/** Where a window stood when it was last closed, as far as today's displays allow. */
export function readSavedBounds(key: BoundsKey, defaultSize: Size): Placement {
  const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea);
  return clampWindowToVisibleArea(readJsonSetting(key), defaultSize, workAreas);
}

/** Shows a window for the first time: maximised, if it was closed so. */
export function showAsSaved(key: BoundsKey, window: BrowserWindow): void {
  const { isMaximized }: { isMaximized?: unknown } = readJsonSetting(key) ?? {};
  if (isMaximized === true) window.maximize();
  window.show();
}

/** A failure, as on a full disk, must not keep the window from closing or its page from saving. */
export function saveWindowBounds(key: BoundsKey, window: BrowserWindow): void {
  try {
    setSetting(key, JSON.stringify({ ...window.getNormalBounds(), isMaximized: window.isMaximized() }));
  } catch (error) {
    console.error("[window] its bounds can't be saved:", error);
  }
}

/** The page draws for the display that it is on: its scale and its colours. */
export function reportDisplayChanges({ window, page }: OwnWindow): void {
  const report = () => sendTo(page, 'onDisplayMetricsChanged');
  window.on('move', report);
  window.on('resize', report);
  screen.on('display-metrics-changed', report);
  screen.on('display-added', report);
  screen.on('display-removed', report);
  window.once('closed', () => {
    screen.off('display-metrics-changed', report);
    screen.off('display-added', report);
    screen.off('display-removed', report);
  });
}
