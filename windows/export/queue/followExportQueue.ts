import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { useFileStore } from '../../state/index.ts';
import { adoptSavedExportSettings } from '../storedSettings.ts';
import { ensureExportQueueProcessing } from './runQueue.ts';

/** Makes this the window that exports: its own files, the preview window's and the phone's. Returns what ends that. */
export function followExportQueue(): () => void {
  void adoptSavedExportSettings();
  return combineDisposers([
    useFileStore.subscribe(ensureExportQueueProcessing),
    window.vexaAPI.onExportEnqueueFromSecondary(({ filePaths, settings }) =>
      useFileStore.getState().enqueueExport(filePaths, settings),
    ),
  ]);
}
