import type { BrowserWindow } from 'electron';
import type { PreviewMode } from '../../../common/shell/previewWindow.ts';

/** What layouts need of the preview window. */
export interface SecondaryWindow {
  /** The window, while it is open. */
  current(): { window: BrowserWindow; mode: PreviewMode } | undefined;
  /** The window as it is; when it is closed, a new one in this mode, without a file and not shown yet. */
  open(mode: PreviewMode): BrowserWindow;
  close(): void;
}

/** Undefined in a build that can't open one: layouts then leave their part of it alone. */
export const secondaryWindow: SecondaryWindow | undefined = undefined;
