import { isEqual } from 'es-toolkit';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { inBackground } from '../background.ts';
import { isSecondaryWindow } from '../secondaryWindow.ts';
import type { Slice } from './slice.ts';

export interface ExportQueueItem {
  /** A display path. */
  filePath: string;
  /** Null for the settings that were used last. */
  settingsOverride: ExportSettings | null;
}

/** Files that wait for export, first in, first out. The main window works through them. */
export interface ExportQueue {
  exportQueue: readonly ExportQueueItem[];
  exportQueueProcessing: boolean;
  exportQueueProgress: { current: number; total: number } | null;
  exportQueueCancelled: boolean;

  enqueueExport: (filePaths: readonly string[], settings?: ExportSettings | null) => void;
  dequeueExport: () => ExportQueueItem | undefined;
  cancelExportQueue: () => void;
  clearExportQueue: () => void;
  setExportQueueProcessing: (isProcessing: boolean) => void;
  setExportQueueProgress: (progress: ExportQueue['exportQueueProgress']) => void;
}

const IDLE = {
  exportQueue: [],
  exportQueueProcessing: false,
  exportQueueProgress: null,
  exportQueueCancelled: false,
};

export const exportQueue: Slice<ExportQueue> = (set, get) => ({
  ...IDLE,

  enqueueExport(filePaths, settings = null) {
    if (isSecondaryWindow()) {
      inBackground(window.vexaAPI.exportRequestFromSecondary([...filePaths], settings));
      return;
    }
    const queue = get().exportQueue;
    // Only files that wait with the same settings are left out: a photo may be wanted in two sizes.
    const alike = queue.filter(({ settingsOverride }) => isEqual(settingsOverride, settings));
    const queued = new Set(alike.map(({ filePath }) => filePath));
    const added = filePaths
      .filter((filePath) => !queued.has(filePath))
      .map((filePath) => ({ filePath, settingsOverride: settings }));
    set({ exportQueue: added.length > 0 ? [...queue, ...added] : queue, exportQueueCancelled: false });
  },
  dequeueExport() {
    const [first, ...rest] = get().exportQueue;
    if (first) set({ exportQueue: rest });
    return first;
  },
  // The queue is emptied at once. A file that is queued before the run has ended withdraws the cancel, but doesn't
  // bring back the others.
  cancelExportQueue: () => set({ exportQueue: [], exportQueueCancelled: true }),
  clearExportQueue: () => set(IDLE),
  setExportQueueProcessing: (exportQueueProcessing) => set({ exportQueueProcessing }),
  setExportQueueProgress: (exportQueueProgress) => set({ exportQueueProgress }),
});
