import type { Rectangle } from '../base/rectangle.ts';
import type { PreviewMode } from './previewWindow.ts';

/** A saved layout of the windows. */
export interface WorkspaceEntry {
  id: string;
  name: string;
  createdAt: number;
  updatedAt: number;
  data: WorkspaceData;
}

export interface WorkspaceData {
  main: WindowPlacement;
  /** The preview window, when it was open. */
  secondary?: { mode: PreviewMode } & WindowPlacement;
  /** The displays that were connected. */
  displays: DisplaySnapshot[];
}

/** In screen coordinates: the origin is the top left corner of the primary display. */
export interface WindowPlacement extends Rectangle {
  /** The display nearest to the window's centre. */
  displayId: number;
  /** Missing unless the window was maximized. The bounds are then those that the window returns to. */
  isMaximized?: boolean;
}

export interface DisplaySnapshot {
  id: number;
  label: string;
  bounds: Rectangle;
}

export interface WorkspaceApplyResult {
  ok: boolean;
  /** Also when `ok`: what had to be placed elsewhere. */
  warnings: string[];
  /** The layout that was chosen by stepping through the pinned ones. */
  appliedId?: string;
}
