import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { showConfirm } from '../../dialogs/index.ts';
import { askBeforeClose, inBackground, useFileStore } from '../../state/index.ts';
import { adoptSavedExportSettings } from '../storedSettings.ts';
import { ensureExportQueueProcessing } from './runQueue.ts';
import { tellOfUnfinished } from './unfinishedExports.ts';

/** Makes this the window that exports: its own files, the preview window's and the phone's. Returns what ends that. */
export function followExportQueue(): () => void {
  void adoptSavedExportSettings();
  inBackground(tellOfUnfinished());
  return combineDisposers([
    useFileStore.subscribe(ensureExportQueueProcessing),
    askBeforeClose(finishBeforeClose),
    window.vexaAPI.onExportEnqueueFromSecondary(({ filePaths, settings }) =>
      useFileStore.getState().enqueueExport(filePaths, settings),
    ),
  ]);
}

/** The rest of the queue ends with this window, so whoever closes it or quits says whether to wait for that. */
async function finishBeforeClose(): Promise<void> {
  if (!isExporting()) return;
  window.vexaAPI.previewBeforeCloseAsks();
  const endsNow = await showConfirm({
    text: (t) => t('export.confirm.closing', { count: useFileStore.getState().exportQueue.length + 1 }),
    action: 'export.closeNow',
    cancelLabel: 'export.finishFirst',
    isIrreversible: true,
  });
  // At its end, a run may queue once more what has failed.
  while (!endsNow && isExporting()) await nextChange();
}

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
