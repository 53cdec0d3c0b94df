import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import type { DialogText } from '../../dialogs/index.ts';
import { finishBeforeClose, inBackground, useFileStore } from '../../state/index.ts';
import { adoptSavedExportSettings } from '../storedSettings.ts';
import { ensureExportQueueProcessing } from './runQueue.ts';
import { tellOfUnfinished } from './unfinishedExports.ts';

/** Makes this the window that exports: its own files, the preview window's and the phone's. Returns what ends that. */
export function followExportQueue(): () => void {
  void adoptSavedExportSettings();
  inBackground(tellOfUnfinished());
  return combineDisposers([
    useFileStore.subscribe(ensureExportQueueProcessing),
    finishBeforeClose(unfinishedExports),
    window.vexaAPI.onExportEnqueueFromSecondary(({ filePaths, settings }) =>
      useFileStore.getState().enqueueExport(filePaths, settings),
    ),
  ]);
}

/** Closing this window ends the exports that still wait, so the user is asked first. */
const unfinishedExports = {
  question: (): DialogText | null =>
    isExporting()
      ? (t) => t('export.confirm.closing', { count: useFileStore.getState().exportQueue.length + 1 })
      : null,
  async finish() {
    // At the end of a run, the user may have the failed exports queued again.
    while (isExporting()) await nextChange();
  },
};

function isExporting(): boolean {
  const { exportQueue, exportQueueProcessing } = useFileStore.getState();
  return exportQueueProcessing || exportQueue.length > 0;
}

function nextChange(): Promise<void> {
  return new Promise((resolve) => {
    const unsubscribe = useFileStore.subscribe(() => {
      unsubscribe();
      resolve();
    });
  });
}
