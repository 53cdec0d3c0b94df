import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { showConfirm } from '../../dialogs/index.ts';
import { saveBeforeClose, useFileStore } from '../../state/index.ts';
import { adoptSavedExportSettings } from '../storedSettings.ts';
import { ensureExportQueueProcessing } from './runQueue.ts';

/** Makes this the window that exports: its own files, the preview window's and the phone's. Returns what ends that. */
export function followExportQueue(): () => void {
  void adoptSavedExportSettings();
  return combineDisposers([
    useFileStore.subscribe(ensureExportQueueProcessing),
    saveBeforeClose(finishBeforeClose),
    window.vexaAPI.onExportEnqueueFromSecondary(({ filePaths, settings }) =>
      useFileStore.getState().enqueueExport(filePaths, settings),
    ),
  ]);
}

/** The rest of the queue ends with this window, so whoever closes it or quits says whether to wait for that. */
async function finishBeforeClose(): Promise<void> {
  const { exportQueue, exportQueueProcessing } = useFileStore.getState();
  if (!exportQueueProcessing) return;
  window.vexaAPI.previewBeforeCloseAsks();
  const waits = await showConfirm({
    text: (t) => t('export.confirm.closing', { count: exportQueue.length + 1 }),
    action: 'export.finishFirst',
    cancelLabel: 'export.closeNow',
  });
  if (waits) await endOfQueue();
}

function endOfQueue(): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      const { exportQueue, exportQueueProcessing } = useFileStore.getState();
      if (exportQueueProcessing || exportQueue.length > 0) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = useFileStore.subscribe(check);
    check();
  });
}
