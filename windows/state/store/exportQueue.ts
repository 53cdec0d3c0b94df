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
    // The same photo may be wanted in two sizes, so only a wish that is there already is left out.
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
  // Emptied at once: a file that is queued before the run has ended takes the cancel back, but not for the others.
  cancelExportQueue: () => set({ exportQueue: [], exportQueueCancelled: true }),
  clearExportQueue: () => set(IDLE),
  setExportQueueProcessing: (exportQueueProcessing) => set({ exportQueueProcessing }),
  setExportQueueProgress: (exportQueueProgress) => set({ exportQueueProgress }),
});
